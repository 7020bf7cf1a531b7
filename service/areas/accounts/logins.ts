import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto'

/** Who has signed in, and on which device. */
export interface Holder {
  readonly memberId: string
  readonly loginId: string
}

export type Platform = 'android' | 'ios'

interface Login {
  memberId: string
  /** Counts the pairs of tokens that this login was given; an access token carries the number of its pair. */
  pair: number
  refreshToken: string
  previous?: string
  /** The app has shown that it holds the newest pair. */
  isSeen: boolean
}

export interface Tokens {
  userId: string
  accessToken: string
  refreshToken: string
}

function encode(value: object) {
  return Buffer.from(JSON.stringify(value)).toString('base64url')
}

const header = encode({ alg: 'HS256', typ: 'JWT' })

export class Logins {
  readonly #logins = new Map<string, Login>()
  /** By the last refresh token of each login that has ended: whose it was. */
  readonly #ended = new Map<string, string>()
  readonly #platforms = new Map<string, Set<Platform>>()
  readonly #expired = new Map<string, number>()
  readonly #key = randomBytes(32)
  #issued = 0

  constructor(
    private readonly accessSeconds: number,
    private readonly tell: (line: string) => void,
    private readonly ended: (login: Holder) => void,
  ) {}

  #sign(content: string) {
    return createHmac('sha256', this.#key).update(content).digest()
  }

  #tokens(id: string, { memberId, pair, refreshToken }: Login): Tokens {
    const now = Math.floor(Date.now() / 1000)
    const claims = {
      sub: memberId,
      sid: id,
      pair,
      jti: ++this.#issued,
      iat: now,
      exp: now + this.accessSeconds,
    }
    const content = `${header}.${encode(claims)}`
    return {
      userId: memberId,
      accessToken: `${content}.${this.#sign(content).toString('base64url')}`,
      refreshToken,
    }
  }

  open(memberId: string, platform: Platform = 'android'): Tokens {
    this.#platforms.set(memberId, this.platformsOf(memberId).add(platform))
    const id = crypto.randomUUID()
    const login = {
      memberId,
      pair: 1,
      refreshToken: `${id}.${randomBytes(24).toString('hex')}`,
      isSeen: false,
    }
    this.#logins.set(id, login)
    return this.#tokens(id, login)
  }

  /** The platforms of all devices on which the member has ever signed in. */
  platformsOf(memberId: string) {
    return new Set(this.#platforms.get(memberId))
  }

  /** Whose token it is, as long as it is good. */
  holderOf(accessToken: string): Holder | undefined {
    const [content, signature] = accessToken.match(/^([\w-]+\.[\w-]+)\.([\w-]+)$/)?.slice(1) ?? []
    if (!content || !signature) return undefined
    const [right, given] = [this.#sign(content), Buffer.from(signature, 'base64url')]
    if (given.length !== right.length || !timingSafeEqual(given, right)) return undefined
    const { sub, sid, pair, jti, exp } = JSON.parse(
      Buffer.from(content.split('.')[1]!, 'base64url').toString(),
    )
    const login = this.#logins.get(sid)
    if (!login || exp * 1000 <= Date.now() || jti <= (this.#expired.get(sub) ?? 0)) return undefined
    if (pair === login.pair) login.isSeen = true
    return { memberId: sub, loginId: sid }
  }

  /**
   * A refresh token works once. When the answer with the new pair was lost, the app has only the old token to
   * come back with; it is let in until the new pair has been seen in use. After that an old token means that two
   * hold one login, and nobody can tell which of them is the member: the login ends.
   */
  refresh(refreshToken: string): Tokens | undefined {
    const id = refreshToken.split('.')[0]!
    const login = this.#logins.get(id)
    if (!login) return undefined
    const isLostAnswer = refreshToken === login.previous && !login.isSeen
    if (refreshToken !== login.refreshToken && !isLostAnswer) {
      this.tell(`A used refresh token came again: this login of ${login.memberId} has ended`)
      this.#end(id)
      return undefined
    }
    login.previous = refreshToken
    login.refreshToken = `${id}.${randomBytes(24).toString('hex')}`
    login.pair++
    login.isSeen = false
    return this.#tokens(id, login)
  }

  /** The member whose login ended with this token. */
  endedWith(refreshToken: string) {
    return this.#ended.get(refreshToken)
  }

  close(refreshToken: string) {
    this.#end(refreshToken.split('.')[0]!)
  }

  closeAll(memberId: string) {
    for (const [id, login] of this.#logins) if (login.memberId === memberId) this.#end(id)
  }

  #end(id: string) {
    const login = this.#logins.get(id)
    if (!login) return
    this.#logins.delete(id)
    this.#ended.set(login.refreshToken, login.memberId)
    this.ended({ memberId: login.memberId, loginId: id })
  }

  /** The access tokens that are out now stop working; the logins go on. */
  expire(memberIds: Iterable<string>) {
    for (const memberId of memberIds) this.#expired.set(memberId, this.#issued)
  }
}
