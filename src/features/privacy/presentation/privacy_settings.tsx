/*
 * Draws the privacy section of the settings: two switches, two choices and the way to the blocked
 * accounts. PrivacySettings connects the section to the providers, and PrivacySettingsView draws
 * the settings from its props. A tap calls `change`, which runs changePrivacy as a user action.
 * The view keeps no values of its own, so a new value shows only when it comes back through
 * `privacy` or `saving`.
 */
import { Ban, ChevronRight, Circle, LockKeyhole, type LucideIcon, MessageCircle, Phone } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button, Spinner } from '@/app/widgets/button/button'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { ListRow } from '@/app/widgets/rows/list_row'
import { SectionTitle } from '@/app/widgets/rows/section_title'
import { AppSwitchListTile } from '@/app/widgets/rows/switch_row'
import { meProvider } from '@/core/auth/me'
import { useUserActions } from '@/core/errors/react'
import { userFacingMessage } from '@/core/errors/user_facing_error'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOpened } from '@/core/values/use_opened'
import { blockedLocation } from '@/features/people/people_locations'
import type { Loaded } from '@/platform/container/container'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { type ContactFrom, contactChoices, type MyPrivacy } from '../domain/privacy'
import { changePrivacyProvider, leavingPrivacyProvider, shownPrivacyProvider } from './privacy_actions'

/**
 * Setting names and contact choices serve as keys here: a row looks up its title by 'isPrivate'
 * and its present choice by 'nobody'. A new setting or choice therefore needs its text in both
 * languages.
 */
const privacyTexts = texts({
  en: {
    privacy: 'Privacy',
    retry: 'Retry',
    isPrivate: {
      title: 'Private account',
      explanation:
        'New follows require your approval. Existing approved followers remain; access to private content follows your current privacy setting.',
    },
    showActivity: {
      title: 'Show when I am online',
      explanation:
        'People you talk to can see when you are online and were last active. Turning this off also hides other people’s activity from you.',
    },
    messagesFrom: {
      title: 'Who can message me',
      explanation:
        'Choose who can message you: everyone, only people you follow, or nobody. This controls messaging permission, not notification sound.',
    },
    callsFrom: {
      title: 'Who can call me',
      explanation:
        'Choose who can call you in Tavo: everyone, only people you follow, or nobody. Phone notification permissions are checked separately.',
    },
    everyone: 'Everyone',
    following: 'People I follow',
    nobody: 'Nobody',
    blocked: {
      title: 'Blocked accounts',
      explanation: 'View blocked accounts and unblock them. Unblocking does not follow that person.',
    },
  },
  ru: {
    privacy: 'Конфиденциальность',
    retry: 'Повторить',
    isPrivate: {
      title: 'Закрытый аккаунт',
      explanation:
        'Для новых подписок требуется ваше одобрение. Уже одобренные подписчики сохраняются; доступ к закрытому содержимому проверяется по вашей текущей настройке приватности.',
    },
    showActivity: {
      title: 'Показывать, когда я в сети',
      explanation:
        'Собеседники могут видеть, когда вы в сети и когда были активны. Если выключить эту настройку, вы также перестанете видеть активность других людей.',
    },
    messagesFrom: {
      title: 'Кто может писать мне',
      explanation:
        'Выберите, кто может писать вам: все, только люди, на которых вы подписаны, или никто. Это разрешение на сообщения, а не настройка звука уведомлений.',
    },
    callsFrom: {
      title: 'Кто может звонить',
      explanation:
        'Выберите, кто может звонить вам в Tavo: все, только люди, на которых вы подписаны, или никто. Разрешения телефона на уведомления проверяются отдельно.',
    },
    everyone: 'Все',
    following: 'На кого я подписан(а)',
    nobody: 'Никто',
    blocked: {
      title: 'Заблокированные',
      explanation:
        'Здесь можно посмотреть заблокированные аккаунты и снять блокировку. Разблокировка сама по себе не подписывает вас на человека.',
    },
  },
})

/**
 * Because of `satisfies`, a setting without an icon doesn't compile.
 */
const icons = {
  isPrivate: LockKeyhole,
  showActivity: Circle,
  messagesFrom: MessageCircle,
  callsFrom: Phone,
} satisfies Record<keyof MyPrivacy, LucideIcon>

/** The member's privacy, among the settings. What belongs to the calls follows them. */
export function PrivacySettings({ children }: { children?: ReactNode }) {
  // The privacy settings are a part of the member's own record, so a retry refreshes that record.
  const me = useOperations(meProvider)
  useOpened(me)
  const changePrivacy = useWatch(changePrivacyProvider)
  const { runUserAction } = useUserActions()
  return (
    <PrivacySettingsView
      privacy={useWatch(shownPrivacyProvider)}
      saving={useWatch(leavingPrivacyProvider)}
      change={(setting, value) => runUserAction(() => changePrivacy(setting, value))}
      retry={() => me.refreshQuietly()}
    >
      {children}
    </PrivacySettingsView>
  )
}

interface PrivacySettingsViewProps {
  privacy: Loaded<MyPrivacy>
  /** The settings that show already, but are just leaving for the service. */
  saving: Partial<MyPrivacy>
  /**
   * The type of the value follows from the setting, so a switch can't be given a contact choice.
   */
  change: <K extends keyof MyPrivacy>(setting: K, value: MyPrivacy[K]) => void
  retry: () => void
  children?: ReactNode
}

export function PrivacySettingsView({ privacy, saving, change, retry, children }: PrivacySettingsViewProps) {
  const t = useTexts(privacyTexts)
  const l10n = useLocalizations()
  const { nav } = usePage()
  const { showChoice } = useDialogs()
  // A value that is leaving wins: with isPrivate false in `privacy` and true in `saving`, the
  // switch shows on. The result stays undefined while the settings aren't known, whatever is being
  // saved.
  const known = privacy.value && { ...privacy.value, ...saving }

  // What a row needs whether its value is known or not, so that it keeps its title, explanation
  // and icon when the settings arrive.
  const rowOf = (setting: keyof MyPrivacy) => {
    const Icon = icons[setting]
    // Asks for the key and not for its value, so that a switch that is being turned off is busy
    // too.
    return { ...t[setting], icon: <Icon aria-hidden="true" />, busy: setting in saving }
  }

  // Stands in for a setting whose value isn't known. The error and its button show only when
  // loading has failed and isn't running again, so a retry brings the spinner back. The optional
  // `place` fills the line where the value would stand.
  const unknown = (setting: keyof MyPrivacy, place?: string) =>
    privacy.error === undefined || privacy.busy ? (
      <ListRow {...rowOf(setting)} subtitle={place} trailing={<Spinner size={24} stroke={2} />} />
    ) : (
      <ListRow
        {...rowOf(setting)}
        subtitle={userFacingMessage(l10n, privacy.error)}
        trailing={
          <Button kind="text" compact onClick={retry}>
            {t.retry}
          </Button>
        }
      />
    )

  // Takes just the two settings that are booleans, since the switch gets known[setting] as it is.
  const onOff = (setting: 'isPrivate' | 'showActivity') =>
    known ? (
      <AppSwitchListTile
        {...rowOf(setting)}
        value={known[setting]}
        onChanged={value => change(setting, value)}
      />
    ) : (
      unknown(setting)
    )

  // The row names the present choice and opens a dialog to pick another. Until the settings are
  // known it can't be tapped, as the dialog needs a present choice to start from.
  const choice = (setting: 'messagesFrom' | 'callsFrom') => {
    if (!known) return unknown(setting, '…')
    const choose = async () => {
      // The options keep the order of contactChoices, from everyone to nobody.
      const options = contactChoices.map(value => ({ label: t[value], value }))
      // The choice comes wrapped in an object, and undefined means that none was made.
      const chosen: { value: ContactFrom } | undefined = await showChoice(
        t[setting].title,
        options,
        known[setting],
      )
      // Picking the present choice again also gets here; changePrivacy drops it, as it equals what
      // shows.
      if (chosen) change(setting, chosen.value)
    }
    return <ListRow {...rowOf(setting)} subtitle={t[known[setting]]} onClick={choose} />
  }

  // The row for blocked accounts doesn't depend on the privacy settings, so it can be opened while
  // they load or after they have failed. The children come between the calls setting and that row.
  return (
    <section>
      <SectionTitle text={t.privacy} />
      {onOff('isPrivate')}
      {onOff('showActivity')}
      {choice('messagesFrom')}
      {choice('callsFrom')}
      {children}
      <ListRow
        {...t.blocked}
        icon={<Ban aria-hidden="true" />}
        trailing={<ChevronRight aria-hidden="true" />}
        onClick={() => nav.push(blockedLocation())}
      />
    </section>
  )
}
