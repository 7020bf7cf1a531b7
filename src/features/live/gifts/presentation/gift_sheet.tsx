/*
 * Lists the gifts on offer in a stream, with the member's balance and the stream's progress above
 * them, and sends the chosen one. A tap asks for confirmation, then hands the gift and its price
 * to the giving controller, and the sheet closes only when that reports success. What is on its
 * way is read from the same controller by stream, not kept in the sheet, so a sheet that is opened
 * again still shows it. Until the catalogue has a value, a loading or error state takes the place
 * of the list.
 */
import { Button } from '@/app/widgets/button/button'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { ContentToCome, EmptyHint } from '@/app/widgets/states/states'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOpened } from '@/core/values/use_opened'
import type { GiftDefinition } from '@/features/gifts/domain/gift'
import { GiftCover } from '@/features/gifts/presentation/gift_cover'
import { giftTexts } from '@/features/gifts/presentation/gift_texts'
import { giftCatalogProvider } from '@/features/gifts/presentation/gifts'
import { tavoCoinBalanceProvider } from '@/features/wallet/presentation/coin_balance'
import { walletLocation } from '@/features/wallet/wallet_locations'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { LiveGiftGoal } from './gift_goal'
import { givingProvider } from './gift_parcels'
import styles from './gifts.module.css'
import { liveGiftsProvider } from './live_gifts'

const sheetTexts = texts({
  en: {
    title: 'Gifts',
    balance: (n: number) => `Balance — ${n} coins`,
    wallet: 'Open wallet',
    none: 'No gifts available yet',
    points: (n: number) => `+${n} points`,
    send: (n: number) => `Send for ${n} coins`,
    // One number serves as price and as points: a gift for 50 coins takes 50 from the balance and
    // brings 50 points.
    question: (n: number) =>
      `${n} coins will be deducted. The stream and your ranking will each gain ${n} points.`,
    sending: 'Sending',
  },
  ru: {
    title: 'Подарки',
    // The no-break space keeps the dash from starting a new line.
    balance: n => `Баланс\u00a0— ${n} коинов`,
    wallet: 'Открыть кошелёк',
    none: 'Подарков пока нет',
    points: n => `+${n} очков`,
    send: n => `Подарить за ${n} коинов`,
    question: n => `С баланса спишется ${n} коинов. Эфир и ваш рейтинг получат по ${n} очков.`,
    sending: 'Отправляем',
  },
})

interface GiftSheetProps {
  streamId: string
  /**
   * Called only after a gift was given; a declined question or a failed gift leaves the sheet
   * open.
   */
  close: () => void
}

/** What can be given in a stream, and what it brings. */
export function GiftSheet({ streamId, close }: GiftSheetProps) {
  const t = useTexts(sheetTexts)
  const { nav } = usePage()
  const { showConfirmDialog } = useDialogs()
  const { nameOf } = useTexts(giftTexts)
  // An empty list is still a value: it shows the hint that there are no gifts, not the loading
  // state.
  const catalog = useWatch(giftCatalogProvider)
  const { refresh } = useOperations(giftCatalogProvider)
  // Undefined until the balance is known, and then its line is left out; a balance of 0 is shown.
  const balance = useWatch(tavoCoinBalanceProvider, ({ value }) => value)
  useOpened(useOperations(tavoCoinBalanceProvider))
  const progress = useWatch(liveGiftsProvider(streamId), ({ value }) => value?.progress)
  const giving = useOperations(givingProvider)
  // The id of the gift on its way in this stream. While there is one, each gift's button is
  // disabled and only its own looks busy, because the controller holds a single gift for each
  // stream.
  const sent = useWatch(givingProvider, gifts => gifts.get(streamId))

  // The price is passed along from the button that was tapped, so the question, the confirming
  // button and the request carry the same number, even if the catalogue changes while the question
  // is open.
  const send = async (gift: GiftDefinition, price: number) => {
    const question = { title: nameOf(gift), message: t.question(price), confirm: t.send(price) }
    if (!(await showConfirmDialog({ ...question, destructive: false }))) return
    // False means that the member has been told why, so nothing more is shown here and they can
    // try again.
    if (await giving.give(streamId, gift, price)) close()
  }
  return (
    <>
      <AppSheetHeader title={t.title} />
      {catalog.value ? (
        <div className={styles.sheet}>
          {balance !== undefined && <p>{t.balance(balance)}</p>}
          {progress && <LiveGiftGoal progress={progress} />}
          <Button kind="text" compact onClick={() => void nav.push(walletLocation())}>
            {t.wallet}
          </Button>
          {catalog.value.length === 0 && <EmptyHint text={t.none} />}
          {catalog.value.map(
            gift =>
              gift.coinPrice !== undefined && (
                <section key={gift.id} className={styles.offer}>
                  <GiftCover gift={gift} size={144} />
                  <h3>{nameOf(gift)}</h3>
                  <p>{t.points(gift.coinPrice)}</p>
                  <Button
                    busy={sent === gift.id}
                    disabled={sent !== undefined}
                    onClick={() => send(gift, gift.coinPrice!)}
                  >
                    {t.send(gift.coinPrice)}
                  </Button>
                </section>
              ),
          )}
          {sent !== undefined && <progress className={styles.sending} aria-label={t.sending} />}
        </div>
      ) : (
        <div className={styles.loading}>
          <ContentToCome busy={catalog.busy} error={catalog.error} onRetry={refresh} />
        </div>
      )}
    </>
  )
}
