/*
 * Turns the logins kept on a phone into one JSON string and back. With nothing to keep, writing
 * gives undefined, which reading takes as an empty phone. Reading checks the frame of the record
 * first and then each login on its own, so one damaged login does not cost the others. The user id
 * of the active login is not written; it is found again in the access token.
 */
import { FormatError, Json, parseJson, present } from '../json'
import { type Login, loginOf } from './login'

export interface Logins {
  readonly active?: Login
  /** The other accounts kept on this phone, in the order in which they were put aside. */
  readonly saved: readonly Login[]
  /** The accounts whose logins were damaged. Their data stay: messages may wait there to be sent. */
  readonly lost: readonly string[]
}

export function writeRecord({ active, saved, lost }: Logins): string | undefined {
  if (!active && saved.length === 0 && lost.length === 0) return undefined
  return JSON.stringify({
    version: 1,
    active: active ? writeLogin(active) : null,
    saved: Object.fromEntries(saved.map(login => [login.userId, writeLogin(login)])),
    ...(lost.length > 0 && { lost }),
  })
}

/** Gives every login that can be read, and the first damage that it met. */
export function readRecord(record: string | undefined): { logins: Logins; damage?: unknown } {
  if (record === undefined) return { logins: { saved: [], lost: [] } }

  const damages: unknown[] = []
  const readable = <T>(read: () => T): T | undefined => {
    try {
      return read()
    } catch (error) {
      damages.push(error)
      return undefined
    }
  }
  const json = readable(() => readVersion1(record))
  const active = json && readable(() => json.optional.object('active', readLogin))
  const saved = json?.object('saved')
  // An unreadable login becomes an empty list, which flatMap drops: of three saved ones with a
  // damaged second, the first and third remain. The damage is taken after the logins, because
  // reading them fills the list.
  return {
    logins: {
      ...(active && { active }),
      saved: (saved?.keys ?? []).flatMap(userId => readable(() => readSavedLogin(saved!, userId)) ?? []),
      lost: (json && readable(() => json.optional.texts('lost'))) ?? [],
    },
    damage: damages[0],
  }
}

function readVersion1(record: string): Json {
  const json = Json.of(parseJson(record))
  if (json.integer('version') !== 1) throw new FormatError('version: expected 1')
  // Called only for its check: readRecord takes this object outside `readable`, where a failure
  // would cost all the logins.
  json.object('saved')
  return json
}

function readSavedLogin(saved: Json, userId: string): Login {
  const login = saved.object(userId, readLogin)
  if (login.userId !== userId) throw new FormatError('saved login of another account')
  return login
}

function readLogin(json: Json): Login {
  const name = json.optional.text('name')
  const avatarUrl = json.optional.text('avatar')
  return loginOf(
    { accessToken: json.text('access'), refreshToken: json.text('refresh') },
    name === undefined ? undefined : present({ name, avatarUrl }),
  )
}

/**
 * JSON.stringify leaves out an undefined name or avatar, so a login without a label is read back
 * without one.
 */
function writeLogin({ tokens, label }: Login) {
  return {
    access: tokens.accessToken,
    refresh: tokens.refreshToken,
    name: label?.name,
    avatar: label?.avatarUrl,
  }
}
