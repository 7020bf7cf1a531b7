/*
 * Drives the real form and its actions over a record held in memory, with a fake sender in place
 * of the service. A test touches fields with `change`, may merge news from elsewhere into the
 * record or make the sender refuse, and then saves with `done`. The bodies gathered in `sent` show
 * what would have reached the service. Most expectations come down to one rule: what goes out is
 * what the member touched and what still differs from the profile.
 */
import { expect, test } from 'vitest'
import { Json, type JsonObject } from '@/core/json'
import { ApiException } from '@/core/network/api_exception'
import { readMyProfile } from '@/features/people/domain/profile'
import { writeProfileChange } from '../../domain/profile_change'
import type { ProfileLimits } from '../../domain/profile_limits'
import { MyProfileActions } from './my_profile_actions'
import { hasChanges, ProfileForm, readDraft, standingRefusal, writeDraft } from './profile_form'

/**
 * The cast leaves the other limits undefined, so a test that comes to depend on one has to add it
 * here.
 */
const limits = { usernamePattern: /^[a-z0-9_.]{3,30}$/ } as ProfileLimits

const record: JsonObject = {
  id: 'mira',
  displayName: 'Mira',
  username: 'mira',
  isVerified: false,
  hasTavoPlus: true,
  isPrivate: false,
  counts: { posts: 0, followers: 0, following: 0 },
  bio: 'Coffee',
  city: 'Riga',
  cityId: 7,
  profileBackground: 'GOLD_ONYX',
  profileIncognito: false,
  liveArrivalEffect: 'VELVET',
}

/** The form over a record that may change elsewhere, and a service that may be far away. */
function openForm() {
  // Both functions given to the actions add to this one list, so a test need not know which of
  // them was used.
  const sent: JsonObject[] = []
  const me = {
    state: { value: record },
    merge(change: JsonObject) {
      me.state = { value: { ...me.state.value, ...change } }
    },
    refreshQuietly: async () => {},
  }
  const service = { refuses: undefined as ApiException | undefined }
  const send = async (change: Parameters<typeof writeProfileChange>[0]) => {
    // Noted before the refusal is thrown, so refused attempts count in `sent` as well.
    sent.push(writeProfileChange(change))
    if (service.refuses) throw service.refuses
    return writeProfileChange(change)
  }
  const form = new ProfileForm(
    new MyProfileActions(
      send,
      me,
      () => {},
      async change => void sent.push(writeProfileChange(change)),
    ),
  )
  // Reads the record anew on each call. `done` therefore saves against whatever was merged up to
  // that moment, not against the profile the form was opened with.
  const profile = () => readMyProfile(Json.of(me.state.value))
  return { form, profile, me, sent, service, done: () => form.save(profile(), limits) }
}

const riga = { id: 7, name: 'Riga', country: 'LV' }

// Each row holds a draft and the bodies expected for it. "Mira " is trimmed to "Mira", which
// equals the record, so nothing is sent; a bio of two blanks is trimmed to nothing and goes out as
// null.
test.each([
  ['nothing', {}, []],
  ['a name that was typed and taken back', { displayName: 'Mira ' }, []],
  ['another city', { city: { ...riga, id: 8 } }, [{ cityId: 8 }]],
  ['the same city', { city: riga }, []],
  ['no city', { city: null }, [{ cityId: null }]],
  ['an empty text', { bio: '  ' }, [{ bio: null }]],
  ['a username between blanks', { username: ' mira.holm ' }, [{ username: 'mira.holm' }]],
  ['the plain background', { background: 'standard' } as const, [{ profileBackground: null }]],
  ['a live background', { background: 'aurora' } as const, [{ profileLiveBackground: 'AURORA' }]],
])('who touched %s sends just that', async (_, draft, bodies) => {
  const { form, profile, me, sent, done } = openForm()
  // As after an update that came meanwhile.
  form.change(readDraft(Json.of(JSON.parse(JSON.stringify(writeDraft(draft))))))
  expect(hasChanges(form.state, profile())).toBe(bodies.length > 0)
  // News about an untouched part arrives before saving, and must neither stop the save nor appear
  // in the body.
  me.merge({ counts: { posts: 1, followers: 0, following: 0 } })
  expect(await done()).toBe(true)
  expect(sent).toEqual(bodies)
})

test('what changed elsewhere while the form was open stays changed', async () => {
  const { form, me, sent, done } = openForm()
  form.change({ city: null })
  me.merge({ displayName: 'Mira Holm', bio: 'Tea' })
  expect(await done()).toBe(true)
  expect(sent).toEqual([{ cityId: null }])
})

test('who has a username and a city from before the rules can take the city away', async () => {
  const { form, me, sent, done } = openForm()
  // "mi" is too short for the pattern, but a username equal to the member's own is not checked.
  // The record still names Riga without an id, and removing that city has to count as a change.
  me.merge({ username: 'mi', cityId: null })
  form.change({ city: null })
  expect(await done()).toBe(true)
  expect(sent).toEqual([{ cityId: null }])
})

test('after a lost answer "Done" once more is enough, whether the change arrived or not', async () => {
  const { form, me, sent, service, done } = openForm()
  form.change({ username: 'mira.holm' })
  // Without a status or a code this is no verdict on the username, so the draft just stays and may
  // be sent again.
  service.refuses = new ApiException({})
  await expect(done()).rejects.toThrow()
  expect(form.state).toMatchObject({ isSaving: false, draft: { username: 'mira.holm' } })
  const soon = new Date(Date.now() + 1e9).toISOString()
  // The record now shows that the change did arrive, and locks the name. The draft holds no news
  // any more, so the second "Done" succeeds while `sent` keeps its single entry.
  me.merge({ username: 'mira.holm', previousUsername: 'mira', usernameChangeAvailableAt: soon })
  expect(await done()).toBe(true)
  expect(sent).toHaveLength(1)
})

test('a refused username is not sent twice, and the refusal goes with the text', async () => {
  const { form, profile, sent, service, done } = openForm()
  form.change({ username: 'vera' })
  service.refuses = new ApiException({ statusCode: 409, code: 'username_taken' })
  await expect(done()).rejects.toBe(service.refuses)
  // The field still holds the refused "vera", so saving stops before anything is sent and returns
  // false instead of throwing.
  expect(await done()).toBe(false)
  expect(sent).toHaveLength(1)
  expect(standingRefusal(form.state, profile())).toBe(service.refuses)

  form.change({ username: 'vera.s' })
  expect(standingRefusal(form.state, profile())).toBeUndefined()
  service.refuses = undefined
  expect(await done()).toBe(true)
})

test('what is typed while "Done" is on its way stays, for the next one', async () => {
  const { form, sent, done } = openForm()
  form.change({ bio: 'Tea' })
  const saving = done()
  // Replaces the draft object while the first save is waiting. The save compares the draft it
  // started with to the current one, finds another, and returns false although its own change went
  // through.
  form.change({ bio: 'Tea, and a view' })
  expect(await saving).toBe(false)
  expect(await done()).toBe(true)
  expect(sent).toEqual([{ bio: 'Tea' }, { bio: 'Tea, and a view' }])
})

test('a username that was locked elsewhere meanwhile keeps nothing else from being saved', async () => {
  const { form, me, sent, service, done } = openForm()
  form.change({ username: 'mira.holm', bio: 'Tea' })
  service.refuses = new ApiException({ statusCode: 409, code: 'username_change_cooldown' })
  await expect(done()).rejects.toThrow()
  service.refuses = undefined
  // With the lock in place the field falls back to "mira", the member's present name. The typed
  // "mira.holm" is then no news, which leaves the bio alone to be sent.
  me.merge({ usernameChangeAvailableAt: new Date(Date.now() + 1e9).toISOString() })
  expect(await done()).toBe(true)
  expect(sent.at(-1)).toEqual({ bio: 'Tea' })
})
