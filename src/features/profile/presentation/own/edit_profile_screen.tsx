/*
 * Edits the member's own profile: name, username, bio, city and, with Tavo+, the background. The
 * form appears only when the profile was read anew for this page; until then its waiting or its
 * error is shown. The draft lies over the profile, and a field that was not touched shows the
 * profile's value. EditProfile joins the form's state with the guard for unsaved changes and with
 * saving, while EditProfileView gets all of this as props and reports each edit through change.
 */
import { useId } from 'react'
import { Button } from '@/app/widgets/button/button'
import { useKeep } from '@/app/widgets/dialogs/unsaved_changes_guard'
import { Form } from '@/app/widgets/fields/form'
import { TextArea, TextField } from '@/app/widgets/fields/text_field'
import { ContentToCome, SavingBar } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useUserActions } from '@/core/errors/react'
import { countedTexts } from '@/core/l10n/counted_texts'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { localStoreProvider } from '@/core/storage/account_stores'
import { CityField } from '@/features/cities/presentation/city_field'
import type { MyProfile } from '@/features/people/domain/profile'
import { useOperations, useScope, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { useUnfinished } from '@/platform/page/use_unfinished'
import { profileFieldProblemText } from '../../domain/profile_field_problem'
import { type ProfileLimits, profileLimitsProvider } from '../../domain/profile_limits'
import { isUsernameRefusal, usernameLockText, usernameRefusalText } from '../../domain/username_refusal'
import { ProfileBackgroundField } from '../tavo_plus/profile_background_field'
import styles from './edit_profile_screen.module.css'
import { isProfileFreshProvider, myProfileProvider } from './my_profile'
import {
  draftPlace,
  formProblems,
  hasChanges,
  type ProfileForm,
  type ProfileFormState,
  profileFormProvider,
  shownName,
  shownUsername,
  standingRefusal,
  usernameLock,
  writeDraft,
} from './profile_form'
import { UsernameField } from './username_field'

export const editTexts = texts({
  en: {
    title: 'Edit profile',
    done: 'Done',
    name: 'Name',
    bio: 'Bio',
    city: 'City',
    changeBack: (username: string) => `Change back to @${username}`,
    usernameNow: (username: string) => `Your username is now @${username}.`,
  },
  ru: {
    title: 'Изменить профиль',
    done: 'Готово',
    name: 'Имя',
    bio: 'О себе',
    city: 'Город',
    changeBack: username => `Вернуть @${username}`,
    usernameNow: username => `Ваше имя пользователя теперь @${username}.`,
  },
})

export default function EditProfileScreen() {
  const t = useTexts(editTexts)
  const scope = useScope()
  // Keyed by the page's id, so each opening of the page has a reading of its own, and a retry
  // renews just that one.
  const reading = isProfileFreshProvider(usePage().page.id)
  const { value: isFresh, ...waiting } = useWatch(reading)
  const { value: profile, ...unreadable } = useWatch(myProfileProvider)
  if (profile && isFresh) return <EditProfile profile={profile} />
  // Two things are needed, and the state shown is that of the one still lacking: first the fresh
  // reading, then the profile itself. A retry starts the reading again in both cases.
  const { error, busy } = isFresh ? unreadable : waiting
  return (
    <>
      <TopBar title={t.title} />
      <ContentToCome error={error} busy={busy} onRetry={() => scope.invalidate(reading)} />
    </>
  )
}

function EditProfile({ profile }: { profile: MyProfile }) {
  const { nav, page } = usePage()
  const t = useTexts(editTexts)
  const l10n = useLocalizations()
  const scope = useScope()
  const { runUserAction, showFeedback } = useUserActions()
  // The controller, whose state is current whenever it is asked. The callbacks below rely on this,
  // as they may run long after the render that made them.
  const form = useOperations(profileFormProvider)
  const store = useWatch(localStoreProvider)
  const isDirty = hasChanges(useWatch(profileFormProvider), profile)
  useUnfinished(isDirty)
  // The draft is written down as it is when the guard calls, not as it was at the render. Without
  // changes there is nothing to keep, and undefined says so.
  useKeep(isDirty ? async () => store.note(draftPlace, writeDraft(form.state.draft)) : undefined)
  const limits = useWatch(profileLimitsProvider)
  /** Tells the member when the username was changed on another phone, and what was typed here had to give way. */
  const tellIfLocked = () => {
    // Read at the time of the call, because the profile of this render dates from before the save
    // and the record may have been read anew since. Without a value there, the older profile has
    // to do.
    const now = scope.read(myProfileProvider).value ?? profile
    const { draft } = form.state
    const username = shownUsername(draft, now)
    const lockedUntil = usernameLock(now)
    // Speaks only under a lock, and only if something else was typed. Spaces around it do not
    // count: when shownUsername gives "vera", a typed " vera " stays silent and "mira" brings the
    // message. An untouched username is undefined in the draft and is silent, too.
    if (lockedUntil && draft.username !== undefined && draft.username.trim() !== username)
      showFeedback(`${t.usernameNow(username)} ${usernameLockText(l10n, lockedUntil)}`)
  }
  return (
    <EditProfileView
      profile={profile}
      limits={limits}
      form={useWatch(profileFormProvider)}
      change={part => form.change(part)}
      save={() =>
        runUserAction(async () => {
          // The page closes only when save gives true. Otherwise the member stays with the form
          // and what was typed.
          try {
            if (await form.save(profile, limits)) nav.close(page)
          } catch (error) {
            // The username's field tells of this refusal, unless the member has left the page.
            if (!isUsernameRefusal(error) || !nav.stack().includes(page)) throw error
          }
          // Reached after a save, after one that gave false and after a refusal that the field
          // tells of, but not when the error is thrown on.
          tellIfLocked()
        })
      }
    />
  )
}

interface EditProfileViewProps {
  profile: MyProfile
  limits: ProfileLimits
  form: ProfileFormState
  change: ProfileForm['change']
  save: () => Promise<unknown>
}

export function EditProfileView({ profile, limits, form, change, save }: EditProfileViewProps) {
  const t = useTexts(editTexts)
  const counted = useTexts(countedTexts)
  const l10n = useLocalizations()
  // In the draft, undefined stands for a field that was not touched. A city that was taken away is
  // null, so the city is compared with undefined: with ?? the profile's city would come back. An
  // emptied bio is '' and passes through ?? as it is.
  const { draft, isChecked, isSaving } = form
  const problems = formProblems(form, profile, limits)
  // Problems are worked out at each render but held back until isChecked is set, so that an
  // unfinished entry is not marked as wrong too early.
  const errorOf = (field: keyof typeof problems) => {
    const problem = isChecked ? problems[field] : undefined
    return problem && profileFieldProblemText(l10n, problem, limits)
  }
  // In the username's field this goes before the form's own problem, and it shows even while
  // isChecked is false.
  const refusal = standingRefusal(form, profile)

  const username = shownUsername(draft, profile)
  const { previousUsername } = profile
  const lockedUntil = usernameLock(profile)
  // Offered only under a lock, and only if the previous username is not the one in the field.
  // Locked, with "mira" shown and "mira.levina" before it, the button offers "mira.levina"; once
  // that is shown, the button goes. Without a previous username this is undefined, and no button
  // is drawn.
  const wayBack = lockedUntil && previousUsername !== username ? previousUsername : undefined

  // The Done button stands in the top bar, outside the form. This id ties the two together, so
  // that a tap there submits the form.
  const formId = useId()
  return (
    <>
      <TopBar title={t.title}>
        <Button kind="text" compact disabled={isSaving} type="submit" form={formId}>
          {t.done}
        </Button>
      </TopBar>
      {isSaving && <SavingBar label={t.done} />}
      <Form id={formId} onSubmit={save}>
        <TextField
          label={t.name}
          value={shownName(draft, profile)}
          onChanged={displayName => change({ displayName })}
          error={errorOf('displayName')}
          maxLength={limits.displayNameMax}
          autoCapitalize="words"
          autoComplete="name"
          enterKeyHint="next"
        />
        <UsernameField
          limits={limits}
          value={username}
          onChanged={username => change({ username })}
          error={refusal ? usernameRefusalText(l10n, refusal) : errorOf('username')}
          help={
            lockedUntil
              ? usernameLockText(l10n, lockedUntil)
              : counted.usernameChange(limits.usernameChangeDays)
          }
          readOnly={lockedUntil !== undefined}
        />
        {wayBack !== undefined && (
          <div className={styles.wayBack}>
            <Button kind="text" compact onClick={() => change({ username: wayBack })}>
              {t.changeBack(wayBack)}
            </Button>
          </div>
        )}
        <TextArea
          label={t.bio}
          value={draft.bio ?? profile.bio ?? ''}
          onChanged={bio => change({ bio })}
          maxLength={limits.bioMax}
          autoCapitalize="sentences"
          minLines={3}
          maxLines={6}
        />
        <CityField
          label={t.city}
          {...(draft.city === undefined
            ? { cityId: profile.cityId, fallbackName: profile.city }
            : { cityId: draft.city?.id, fallbackName: draft.city?.name })}
          onChanged={city => change({ city: city ?? null })}
          disabled={isSaving}
        />
        {profile.user.hasTavoPlus && (
          <ProfileBackgroundField
            value={draft.background ?? profile.background}
            onChanged={background => change({ background })}
            disabled={isSaving}
          />
        )}
      </Form>
    </>
  )
}
