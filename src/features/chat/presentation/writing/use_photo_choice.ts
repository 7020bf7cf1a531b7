import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { pickPhoto } from '@/features/media/data/media_picker'
import { tavoPlusLocation } from '@/features/profile/profile_locations'
import { tavoPlusProvider } from '@/features/subscriptions/presentation/tavo_plus'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'

const plusTexts = texts({
  en: {
    title: 'Photos in direct messages',
    message: 'Sending photos in direct messages is available with Tavo+. View the plans to get access.',
    confirm: 'View Tavo+ plans',
  },
  ru: {
    title: 'Фото в личных сообщениях',
    message:
      'Отправка фото в личных сообщениях доступна с подпиской Tavo+. Посмотрите тарифы, чтобы получить доступ.',
    confirm: 'Посмотреть тарифы Tavo+',
  },
})

/** Lets the member choose a photo of the phone, or learn what it takes to send one. */
export function usePhotoChoice() {
  const t = useTexts(plusTexts)
  const { nav } = usePage()
  const { showConfirmDialog } = useDialogs()
  // Phones open their picker only within the tap. Who is not known to lack Tavo+ may choose: the service decides.
  const lacksTavoPlus = useWatch(tavoPlusProvider, ({ value, busy }) => value === false && !busy)
  return async (): Promise<Blob | undefined> => {
    if (!lacksTavoPlus) return pickPhoto('gallery')
    if (await showConfirmDialog({ ...t, destructive: false })) void nav.push(tavoPlusLocation())
    return undefined
  }
}
