/*
 * Draws the settings page for notifications: the push permission row, a switch that pauses
 * everything and one switch for each listed category. The current values and the actions come from
 * two separate providers. A switch calls an action and keeps no value of its own, so it shows a
 * change only when the watched settings change. The pause switch first asks for a length in a
 * dialog and hands the chosen minutes to the action.
 */
import { BellOff } from 'lucide-react'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { ScrollBody } from '@/app/widgets/layout/scroll_body'
import { SectionTitle } from '@/app/widgets/rows/section_title'
import { AppSwitchListTile } from '@/app/widgets/rows/switch_row'
import { SkeletonRows } from '@/app/widgets/skeleton/skeleton'
import { ErrorRetry } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { countedTexts } from '@/core/l10n/counted_texts'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { formatHourMinute } from '@/core/l10n/time_formats'
import { useOpened } from '@/core/values/use_opened'
import { useWatch } from '@/platform/container/react'
import { notificationLimitsProvider } from '../domain/notification_limits'
import { type NotificationSwitch, pauseOptions } from '../domain/notification_settings'
import { notificationSettingsActionsProvider, notificationSettingsProvider } from './notification_settings'
import { PushPermissionRow } from './push_permission_row'

const settingsTexts = texts({
  en: {
    pause: {
      title: 'Pause all',
      explanation:
        'Pauses notifications for the selected time. Afterwards they resume with your existing category choices.',
    },
    // The time arrives already formatted by PauseAll, so this text only frames it.
    until: (time: string) => `Until ${time}`,
    // The label is the switch's own title, so the explanation quotes the word that the member sees
    // on the row.
    explain: (label: string) =>
      `Controls notifications in “${label}”. Turning it off does not delete messages or event history in the app.`,
    explainCalls:
      'While Tavo is closed, a notification tells you about a call. If calls come late or without sound, turn off battery saving for your browser, and let its notifications make sounds and appear on the lock screen.',
    posts: 'Posts',
    members: 'People',
    talk: 'Messages and calls',
    streams: 'Live',
    likes: 'Likes',
    comments: 'Comments',
    tags: 'Tags',
    people: 'Followers and requests',
    messages: 'Messages',
    calls: 'Calls',
    live: 'Live streams',
  },
  ru: {
    pause: {
      title: 'Приостановить все',
      explanation:
        'Временно приостанавливает уведомления на выбранный срок. После окончания срока они включатся с прежними настройками категорий.',
    },
    until: time => `До ${time}`,
    explain: label =>
      `Настройка категории «${label}» управляет уведомлениями этой категории. Выключение не удаляет сообщения и историю событий в приложении.`,
    explainCalls:
      'Пока Tavo закрыта, о звонке сообщает уведомление. Если звонки приходят поздно или без звука, отключите для браузера экономию заряда и разрешите его уведомлениям звук и показ на экране блокировки.',
    posts: 'Публикации',
    members: 'Люди',
    talk: 'Сообщения и звонки',
    streams: 'Эфиры',
    likes: 'Лайки',
    comments: 'Комментарии',
    tags: 'Отметки',
    people: 'Подписчики и заявки',
    messages: 'Сообщения',
    calls: 'Звонки',
    live: 'Прямые эфиры',
  },
})

/**
 * The headings and the switches below each, in the order of display. Section keys and switch names
 * are both looked up in settingsTexts, so a new one needs a text there in both languages. The type
 * check rejects a name that is no NotificationSwitch but accepts a list that leaves one out: a new
 * switch shows up only once it is added here.
 */
const sections = {
  posts: ['likes', 'comments', 'tags'],
  members: ['people'],
  talk: ['messages', 'calls'],
  streams: ['live'],
} as const satisfies Record<string, readonly NotificationSwitch[]>

export default function NotificationSettingsScreen() {
  const t = useTexts(settingsTexts)
  const { value: settings, error, busy } = useWatch(notificationSettingsProvider)
  const actions = useWatch(notificationSettingsActionsProvider)
  const { setSwitch, retry } = actions
  useOpened(actions)
  // With no settings yet, a first load (no error) and a retry under way (an error, but busy) both
  // show the skeleton. Only an error with nothing running shows the retry view. Below this block
  // settings are known, and an error that comes beside them is not shown by this screen.
  if (!settings)
    return (
      <>
        <TopBar />
        {error === undefined || busy ? (
          <SkeletonRows count={6} />
        ) : (
          <ErrorRetry error={error} onRetry={retry} />
        )}
      </>
    )
  // Object.entries keeps the order written in sections but widens the keys to string, hence the
  // cast at the heading. The calls switch alone gets a second explanation after the common one.
  return (
    <>
      <TopBar />
      <ScrollBody>
        <PushPermissionRow />
        <PauseAll until={settings.pausedUntil} />
        {Object.entries(sections).map(([section, switches]) => (
          <section key={section}>
            <SectionTitle text={t[section as keyof typeof sections]} />
            {switches.map(each => (
              <AppSwitchListTile
                key={each}
                title={t[each]}
                explanation={
                  each === 'calls' ? `${t.explain(t.calls)} ${t.explainCalls}` : t.explain(t[each])
                }
                value={settings.switches[each]}
                onChanged={isOn => setSwitch(each, isOn)}
              />
            ))}
          </section>
        ))}
      </ScrollBody>
    </>
  )
}

/**
 * The end of the pause is the whole state here: a date means paused and supplies the subtitle,
 * undefined means the switch is off.
 */
function PauseAll({ until }: { until: Date | undefined }) {
  const t = useTexts(settingsTexts)
  const counted = useLocalizations().of(countedTexts)
  const { maxPauseMinutes } = useWatch(notificationLimitsProvider)
  const { pause, resume } = useWatch(notificationSettingsActionsProvider)
  const { showChoice } = useDialogs()
  const change = async (isOn: boolean) => {
    // Ending a pause needs no question, so the dialog below is for switching on only.
    if (!isOn) return resume()
    // Whole hours are named in hours, everything else in minutes: 120 % 60 is 0, so it reads as 2
    // hours, while 90 % 60 is 30, so it stays 90 minutes. The value handed on is in minutes either
    // way.
    const options = pauseOptions(maxPauseMinutes).map(value => ({
      label: value % 60 ? counted.minutes(value) : counted.hours(value / 60),
      value,
    }))
    // Nothing is paused while the dialog is open, and the switch stays off, because its value
    // comes from the settings.
    const chosen = await showChoice(t.pause.title, options, undefined)
    // What comes back is the option, not its number, so this tests whether something was chosen at
    // all. Leaving without a choice changes nothing.
    if (chosen) await pause(chosen.value)
  }
  // The title and the explanation are spread in from the texts, so a field added to the pause
  // texts becomes a prop of the tile as well.
  return (
    <AppSwitchListTile
      {...t.pause}
      icon={<BellOff aria-hidden="true" />}
      subtitle={until && t.until(formatHourMinute(until))}
      value={until !== undefined}
      onChanged={change}
    />
  )
}
