import { type Json, type JsonObject, present } from '@/core/json'
import type { ApiException } from '@/core/network/api_exception'
import { localStoreProvider } from '@/core/storage/account_stores'
import { readNoted } from '@/core/storage/later_forms'
import { type City, readCity } from '@/features/cities/domain/city'
import type { MyProfile } from '@/features/people/domain/profile'
import {
  type ProfileBackground,
  readProfileBackground,
  writeProfileBackground,
} from '@/features/people/domain/profile_background'
import { Controller, controllerProvider } from '@/platform/container/container'
import { newsIn, type ProfileChange } from '../../domain/profile_change'
import { displayNameProblem, usernameProblem } from '../../domain/profile_field_problem'
import type { ProfileLimits } from '../../domain/profile_limits'
import { isUsernameRefusal } from '../../domain/username_refusal'
import { type MyProfileActions, myProfileActionsProvider } from './my_profile_actions'

/** What the member has touched. Everything else follows the profile, which may change elsewhere meanwhile. */
interface ProfileDraft {
  readonly displayName?: string
  readonly username?: string
  readonly bio?: string
  readonly background?: ProfileBackground
  /** Null when the member has removed their city. */
  readonly city?: City | null
}

export const readDraft = (json: Json): ProfileDraft =>
  present({
    displayName: json.optional.text('displayName'),
    username: json.optional.text('username'),
    bio: json.optional.text('bio'),
    background: json.optional.object('background', readProfileBackground),
    city: json.raw.city === null ? null : json.optional.object('city', readCity),
  })

export const writeDraft = ({ background, ...draft }: ProfileDraft): JsonObject => ({
  ...draft,
  ...(background && { background: writeProfileBackground(background) }),
})

export interface ProfileFormState {
  readonly draft: ProfileDraft
  /** The problems of the fields show from the first "Done" on. */
  readonly isChecked: boolean
  readonly isSaving: boolean
  /** Why the service does not give the member this username. */
  readonly refusal?: { readonly error: ApiException; readonly username: string }
}

export const shownName = ({ displayName }: ProfileDraft, { user }: MyProfile) =>
  displayName ?? user.displayName

/** Until when the member keeps their username, if they have to. */
export const usernameLock = ({ usernameChangeAvailableAt: until }: MyProfile) =>
  until && until.getTime() > Date.now() ? until : undefined

/** What the username's field shows. While the name is locked, only the previous one may stand there. */
export function shownUsername({ username }: ProfileDraft, profile: MyProfile): string {
  const isOpen = !usernameLock(profile) || username === profile.previousUsername
  return (isOpen ? username : undefined) ?? profile.user.username ?? ''
}

/** What is wrong with the form as it stands. */
export function formProblems({ draft }: ProfileFormState, profile: MyProfile, limits: ProfileLimits) {
  const username = shownUsername(draft, profile)
  const { username: own } = profile.user
  return {
    displayName: displayNameProblem(shownName(draft, profile)),
    // A username from before the current rules may stay.
    username: username === own ? undefined : usernameProblem(limits, username, own !== undefined),
  }
}

/** Whether "Done" would change anything. */
export const hasChanges = ({ draft }: ProfileFormState, profile: MyProfile) =>
  Object.keys(newsIn(changeOf(draft, profile), profile)).length > 0

/** The refusal, as long as the field still holds what was refused, and the member has not got it after all. */
export function standingRefusal(
  { draft, refusal }: ProfileFormState,
  profile: MyProfile,
): ApiException | undefined {
  const stands =
    refusal?.username === shownUsername(draft, profile).trim() && refusal.username !== profile.user.username
  return stands ? refusal.error : undefined
}

/** One visit to "Edit profile". */
export class ProfileForm extends Controller<ProfileFormState> {
  constructor(
    private readonly actions: Pick<MyProfileActions, 'change'>,
    draft: ProfileDraft = {},
  ) {
    super({ draft, isChecked: false, isSaving: false })
  }

  change(part: ProfileDraft) {
    this.state = { ...this.state, draft: { ...this.state.draft, ...part } }
  }

  /** Returns true when all changes are in force. What is typed meanwhile waits for the next "Done". */
  async save(profile: MyProfile, limits: ProfileLimits): Promise<boolean> {
    if (this.state.isSaving) return false
    this.state = { ...this.state, isChecked: true }
    const problems = Object.values(formProblems(this.state, profile, limits))
    if (problems.some(problem => problem !== undefined) || standingRefusal(this.state, profile)) return false

    const { draft } = this.state
    const change = changeOf(draft, profile)
    this.state = { ...this.state, isSaving: true }
    try {
      await this.actions.change(change)
      return this.state.draft === draft
    } catch (error) {
      const { username } = change
      if (username !== undefined && isUsernameRefusal(error))
        this.state = { ...this.state, refusal: { error, username } }
      throw error
    } finally {
      this.state = { ...this.state, isSaving: false }
    }
  }
}

function changeOf(draft: ProfileDraft, profile: MyProfile): ProfileChange {
  const { displayName, bio, city, background } = draft
  const username = draft.username === undefined ? '' : shownUsername(draft, profile).trim()
  return {
    ...(displayName !== undefined && { displayName: displayName.trim() }),
    ...(username && { username }),
    ...(bio !== undefined && { bio: bio.trim() || null }),
    ...(city !== undefined && { cityId: city?.id ?? null }),
    ...(background && profile.user.hasTavoPlus && { background }),
  }
}

/** Where the draft outlasts an update that the service requires. */
export const draftPlace = 'profile-draft'

export const profileFormProvider = controllerProvider('profileForm', ref => {
  const store = ref.read(localStoreProvider)
  const kept = readNoted(store, draftPlace, readDraft)
  store.note(draftPlace, undefined)
  return new ProfileForm(ref.watch(myProfileActionsProvider), kept)
})
