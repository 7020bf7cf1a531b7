/*
 * Draws one banner for each prompt: a newer build with its progress, an update in TestFlight, or a
 * leftover old installation. `UpdateBanners` chooses the kind from the prompt's update and gives
 * each banner a way to dismiss its own prompt. The three kinds differ in text and action and share
 * the `Banner` row for their layout. While the banners are in view, the controller is told that
 * the update is seen.
 */
import { Download, Trash2, X } from 'lucide-react'
import { type ReactNode, useEffect } from 'react'
import { Button, Spinner } from '@/app/widgets/button/button'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import { passing } from '@/platform/touch/gestures'
import { isNewerBuild, type NewerBuild } from '../domain/app_update'
import { appUpdateProvider } from './app_update_provider'
import { openTestFlight } from './open_test_flight'
import styles from './update_banners.module.css'
import { dismissedPromptsProvider, type UpdatePrompt } from './update_prompts'
import { roleOfStatus, type UpdateActions, updateAction, useUpdateStatus } from './update_status'
import { updateTexts } from './update_texts'

const bannerTexts = texts({
  en: {
    testFlight: 'Update available',
    oldInstall: 'The old version of Tavo is still here; it no longer works',
    remove: 'Remove',
    howToRemove: 'Removing the old version',
    steps:
      'On the home screen or in the list of apps, touch and hold the old Tavo, then choose “Uninstall”. The new version stays.',
    understood: 'Got it',
  },
  ru: {
    testFlight: 'Доступно обновление',
    oldInstall: 'Осталась старая версия Tavo, она больше не работает',
    remove: 'Удалить',
    howToRemove: 'Как удалить старую версию',
    steps:
      'На главном экране или в списке приложений нажмите и удерживайте значок старой Tavo, затем выберите «Удалить». Новая версия останется.',
    understood: 'Понятно',
  },
})

export default function UpdateBanners({ prompts }: { prompts: readonly UpdatePrompt[] }) {
  const actions = useOperations(appUpdateProvider)
  const { dismiss } = useOperations(dismissedPromptsProvider)
  const { isCurrent } = useLife()
  // The effect hands React the result of `beSeen` as its cleanup, so being seen ends when
  // `isCurrent` turns false or the banners unmount.
  useEffect(() => (isCurrent ? actions.beSeen() : undefined), [isCurrent, actions])
  return (
    <div className={styles.banners}>
      {prompts.map(({ key, update }) => {
        // The key that identifies the banner to React also names the prompt to dismiss, so putting
        // off one leaves the others.
        const later = () => dismiss(key)
        if (isNewerBuild(update))
          return <UpdateBanner key={key} update={update} actions={actions} later={later} />
        // Whatever is neither a newer build nor `testFlightAvailable` becomes the banner about the
        // old installation, including a prompt without an update. A new kind of prompt needs its
        // own branch before this fallback.
        return update?.phase === 'testFlightAvailable' ? (
          <TestFlightBanner key={key} open={() => openTestFlight(update.release)} later={later} />
        ) : (
          <OldInstallBanner key={key} later={later} />
        )
      })}
    </div>
  )
}

interface BannerProps {
  update: NewerBuild
  actions: UpdateActions
  later: () => void
}

export function UpdateBanner({ update, actions, later }: BannerProps) {
  const t = useTexts(updateTexts)
  const status = useUpdateStatus(update)
  // Without an action for the present phase, a spinner takes the place of the button.
  const action = updateAction(update, actions)
  // A download or installation under way can't be put off: `later` is then undefined, and `Banner`
  // leaves out its button.
  const isBusy = update.phase === 'downloading' || update.phase === 'installing'
  return (
    <Banner text={status} role={roleOfStatus(update)} later={isBusy ? undefined : later}>
      {action ? (
        <IconButton label={t[action.label]} icon={action.icon} onClick={action.run} />
      ) : (
        <span className={styles.busy}>
          <Spinner size={20} stroke={2} />
        </span>
      )}
    </Banner>
  )
}

export function TestFlightBanner({ open, later }: { open: () => void; later: () => void }) {
  const { testFlight } = useTexts(bannerTexts)
  const { update } = useTexts(updateTexts)
  return (
    <Banner text={testFlight} later={later}>
      <IconButton label={update} icon={Download} onClick={open} />
    </Banner>
  )
}

/**
 * Removes nothing itself: the button opens a dialog that explains how to uninstall the old app by
 * hand. Closing the dialog doesn't dismiss the prompt; that takes the `later` button.
 */
export function OldInstallBanner({ later }: { later: () => void }) {
  const t = useTexts(bannerTexts)
  const { showMessageDialog } = useDialogs()
  return (
    <Banner text={t.oldInstall} icon={<Trash2 size={20} aria-hidden="true" />} later={later}>
      <Button kind="text" compact onClick={() => showMessageDialog(t.howToRemove, t.steps, t.understood)}>
        {t.remove}
      </Button>
    </Banner>
  )
}

interface RowProps {
  text: string
  /**
   * With `status`, screen readers announce changes of the text without moving the focus.
   */
  role?: 'status' | undefined
  icon?: ReactNode
  /**
   * Must be passed even when undefined, so each kind of banner states whether it can be put off.
   */
  later: (() => void) | undefined
  children: ReactNode
}

/**
 * The dismiss button precedes the action in the markup, so keyboard focus reaches it first.
 */
function Banner({ text, role, icon, later, children }: RowProps) {
  const t = useTexts(updateTexts)
  return (
    <section ref={passing} className={styles.banner}>
      {icon}
      <p role={role}>{text}</p>
      {later && <IconButton label={t.later} icon={X} size={20} onClick={later} />}
      {children}
    </section>
  )
}
