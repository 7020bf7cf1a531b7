/*
 * Lists the Tavo+ appearance settings, each row showing the present choice and opening a sheet to
 * change it. Every answer becomes a `ProfileChange` holding one field, and goes through the one
 * `ask`, which saves it if the account is still the same. `TavoPlusProfileSettings` reads the
 * profile, the session and the changes under way; `TavoPlusSettingsView` gets them as props and
 * only draws and asks. A row is busy as long as its field is among the changes in `saving`.
 */
import { ChevronRight, Sparkles } from 'lucide-react'
import type { ReactNode } from 'react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { FramedSection } from '@/app/widgets/layout/framed_section'
import { ListRow } from '@/app/widgets/rows/list_row'
import { AppSwitchListTile } from '@/app/widgets/rows/switch_row'
import { type TavoPlusColor, tavoPlusColorNames, tavoPlusTones } from '@/core/appearance/tavo_plus_color'
import { sessionLeaseProvider } from '@/core/auth/session'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { liveArrivalColors, liveArrivalEffects } from '@/features/people/domain/live_arrival_effect'
import type { MyProfile } from '@/features/people/domain/profile'
import { type ProfileBackground, profileBackgroundNames } from '@/features/people/domain/profile_background'
import { useScope, useWatch } from '@/platform/container/react'
import type { ProfileChange } from '../../domain/profile_change'
import { myProfileProvider } from '../own/my_profile'
import { changeAppearanceProvider } from '../own/my_profile_actions'
import { leavingAppearanceProvider } from './appearance'
import { ArrivalPreview } from './arrival_preview'
import { BackgroundPicker } from './background_picker'
import { HighlightSample } from './highlight_sample'
import { LiveBackgroundShop } from './live_background_shop'
import { TavoPlusColorPicker } from './tavo_plus_color_picker'
import styles from './tavo_plus_settings.module.css'

const settingsTexts = texts({
  en: {
    title: 'Tavo+ settings',
    incognito: {
      title: 'Incognito profile visits',
      subtitle: "Hide new visits from other people's profile visitor lists",
    },
    background: 'Choose a profile background',
    live: { title: 'Live backgrounds', subtitle: 'Preview and buy with Tavo Coins' },
    arrival: 'Live entrance animation',
    frames: 'Animated avatar frames',
    highlights: 'Comment highlights',
  },
  ru: {
    title: 'Настройки Tavo+',
    incognito: {
      title: 'Просмотр профилей инкогнито',
      subtitle: 'Скрывать новые посещения из списка посетителей чужого профиля',
    },
    background: 'Выбрать фон профиля',
    live: { title: 'Живые фоны', subtitle: 'Предпросмотр и покупка за Tavo Coins' },
    arrival: 'Анимация входа в эфир',
    frames: 'Анимированные рамки аватара',
    highlights: 'Выделение комментариев',
  },
})

/**
 * Looks `liveArrivalColors` up backwards, from a colour to the effect that has it. The `!` holds
 * only while each Tavo+ colour belongs to some effect, so a new colour needs an effect as well. If
 * two effects shared a colour, the first in `liveArrivalEffects` would be taken.
 */
const arrivalIn = (color: TavoPlusColor) =>
  liveArrivalEffects.find(each => liveArrivalColors[each] === color)!

/** How a member of Tavo+ appears to others. For everybody else there is nothing to set. */
export function TavoPlusProfileSettings() {
  const scope = useScope()
  const profile = useWatch(myProfileProvider).value
  const changeAppearance = useWatch(changeAppearanceProvider)
  const saving = useWatch(leavingAppearanceProvider)
  const { runUserAction } = useUserActions()
  // The lease is read before the answer is awaited, because a sheet can stay open while the
  // account changes. Read afterwards, it would be that of the new account, and the choice would be
  // saved to the wrong profile. An undefined answer means nothing was chosen, and nothing is
  // saved.
  const ask = async (question: Promise<ProfileChange | undefined>) => {
    const lease = scope.read(sessionLeaseProvider)
    const change = await question
    if (change && lease.isCurrent) await runUserAction(() => changeAppearance(change))
  }
  // This return has to stay below the hooks, which React needs in the same order on each render.
  // It also covers a profile that is not loaded yet.
  if (!profile?.user.hasTavoPlus) return null
  return <TavoPlusSettingsView profile={profile} saving={saving} ask={ask} />
}

interface TavoPlusSettingsViewProps {
  profile: MyProfile
  /** The changes that are still on their way to the service. */
  saving: ProfileChange
  /** Saves what the member answers, if anything. */
  ask: (question: Promise<ProfileChange | undefined>) => Promise<void>
}

/**
 * Takes the profile as it is given and never changes it; a new choice shows up when the parent
 * passes a new profile.
 */
export function TavoPlusSettingsView({ profile, saving, ask }: TavoPlusSettingsViewProps) {
  const t = useTexts(settingsTexts)
  const colors = useTexts(tavoPlusColorNames)
  const backgrounds = useTexts(profileBackgroundNames)
  const { showAppSheet } = useDialogs()
  const { user, profileIncognito, background, liveArrivalEffect } = profile
  const { avatarFrame, commentHighlight } = user

  // `key in saving` asks whether the field is there, not what it holds, so a change to a falsy
  // value counts as busy too. Both background rows pass `background`, and so they are busy
  // together.
  const row = (
    key: keyof ProfileChange,
    title: string,
    subtitle: string | undefined,
    pick: () => unknown,
  ) => (
    <ListRow
      title={title}
      subtitle={subtitle}
      busy={key in saving}
      trailing={<ChevronRight aria-hidden="true" />}
      onClick={pick}
    />
  )
  // Both background sheets end here: the chosen background is wrapped as `{ background: chosen }`,
  // and undefined passes through as it is, so that `ask` saves nothing.
  const pickBackground = (build: (choose: (chosen: ProfileBackground) => void) => ReactNode) =>
    ask(showAppSheet<ProfileBackground>(build).then(chosen => chosen && { background: chosen }))

  // The picker knows only colours, while the profile stores an effect. The stored effect is turned
  // into its colour on the way in, and the chosen colour into its effect on the way out.
  // `key={color}` mounts a new preview for each colour instead of updating the old one.
  const pickArrival = async () => {
    const chosen = await showAppSheet<TavoPlusColor>(choose => (
      <TavoPlusColorPicker
        title={t.arrival}
        initial={liveArrivalEffect && liveArrivalColors[liveArrivalEffect]}
        preview={color => <ArrivalPreview key={color} user={user} effect={arrivalIn(color)} />}
        sample={color => <Sparkles color={tavoPlusTones[color].light} aria-hidden="true" />}
        choose={choose}
      />
    ))
    return chosen && { liveArrivalEffect: arrivalIn(chosen) }
  }
  const pickFrame = async () => {
    // Takes the size first and returns a function of the colour, which is the shape that both
    // `preview` and `sample` expect: 88 for the large avatar on top, 42 for those in the rows. The
    // frame is put on a copy of the user, so trying one on leaves the profile alone.
    const framed = (size: number) => (avatarFrame: TavoPlusColor) => (
      <UserAvatar user={{ ...user, avatarFrame }} size={size} />
    )
    const chosen = await showAppSheet<TavoPlusColor>(choose => (
      <TavoPlusColorPicker
        title={t.frames}
        initial={avatarFrame}
        preview={framed(88)}
        sample={framed(42)}
        choose={choose}
      />
    ))
    return chosen && { avatarFrame: chosen }
  }
  // No `sample` is passed, so the rows show the picker's own comment icon in each colour.
  const pickHighlight = async () => {
    const chosen = await showAppSheet<TavoPlusColor>(choose => (
      <TavoPlusColorPicker
        title={t.highlights}
        initial={commentHighlight}
        preview={color => <HighlightSample user={user} color={color} />}
        choose={choose}
      />
    ))
    return chosen && { commentHighlight: chosen }
  }

  // The switch has its answer at once, and wraps it in a resolved promise to go through `ask` like
  // the sheets. A highlight that was never set is named as gold, the colour at which its picker
  // opens; an entrance or a frame that was never set has no subtitle.
  return (
    <FramedSection title={t.title}>
      <div className={styles.rows}>
        <AppSwitchListTile
          {...t.incognito}
          value={profileIncognito}
          busy={'profileIncognito' in saving}
          onChanged={value => ask(Promise.resolve({ profileIncognito: value }))}
        />
        {row('background', t.background, backgrounds[background], () =>
          pickBackground(choose => <BackgroundPicker current={background} choose={choose} />),
        )}
        {row('background', t.live.title, t.live.subtitle, () =>
          pickBackground(choose => <LiveBackgroundShop current={background} choose={choose} />),
        )}
        {row(
          'liveArrivalEffect',
          t.arrival,
          liveArrivalEffect && colors[liveArrivalColors[liveArrivalEffect]],
          () => ask(pickArrival()),
        )}
        {row('avatarFrame', t.frames, avatarFrame && colors[avatarFrame], () => ask(pickFrame()))}
        {row('commentHighlight', t.highlights, colors[commentHighlight ?? 'gold'], () =>
          ask(pickHighlight()),
        )}
      </div>
    </FramedSection>
  )
}
