/*
 * Shows the member's coin balance and the packs of coins with their prices. The screen watches the
 * balance and passes it down as a plain value, so the view of the coins can also be drawn without
 * the provider. The packs keep their selection to themselves, and nothing outside them learns of
 * it.
 */
import { Circle, CircleCheck } from 'lucide-react'
import { useState } from 'react'
import { TavoCoinMark } from '@/app/widgets/avatar/tavo_coin_mark'
import { FramedSection } from '@/app/widgets/layout/framed_section'
import { ScrollBody } from '@/app/widgets/layout/scroll_body'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOpened } from '@/core/values/use_opened'
import { useOperations, useWatch } from '@/platform/container/react'
import { tavoCoinBalanceProvider } from './coin_balance'
import styles from './tavo_wallet_screen.module.css'

const walletTexts = texts({
  en: {
    coins: 'Tavo Coins',
    about: 'Spend Tavo Coins on in-app items.',
    // Takes the count as text, because the caller has already formatted it for the language.
    balance: (count: string) => `Balance — ${count} coins`,
    uses: ['Gifts', 'Backgrounds', 'Animations'],
    apart: 'Subscriptions are paid for separately.',
    choosePack: 'Choose a pack',
    later: 'Top-ups will be available later.',
    count: (count: string) => `${count} coins`,
  },
  ru: {
    coins: 'Коины Tavo',
    about: 'Внутренняя валюта для покупок в Tavo.',
    // The no-break spaces keep the number on one line with the dash and the word after it.
    balance: count => `Баланс\u00a0— ${count}\u00a0коинов`,
    uses: ['Подарки', 'Фоны', 'Анимации'],
    apart: 'Подписки оплачиваются отдельно.',
    choosePack: 'Выберите пакет',
    later: 'Пополнение появится позже.',
    count: count => `${count} коинов`,
  },
})

/** Coins, and what they will cost in roubles. */
const packs = [
  [100, 50],
  [250, 125],
  [500, 250],
  [750, 375],
  [1_000, 500],
  [1_500, 750],
  [2_000, 1_000],
  [3_000, 1_500],
  [5_000, 2_500],
  [10_000, 5_000],
  [100_000, 45_000],
] as const

export default function TavoWalletScreen() {
  useOpened(useOperations(tavoCoinBalanceProvider))
  return (
    <>
      <TopBar />
      <ScrollBody>
        <div className={styles.wallet}>
          <Coins balance={useWatch(tavoCoinBalanceProvider).value} />
          <Packs />
        </div>
      </ScrollBody>
    </>
  )
}

/**
 * An undefined balance leaves the line empty, while a balance of 0 is shown as "0 coins": unknown
 * and none must not look alike.
 */
export function Coins({ balance }: { balance: number | undefined }) {
  const t = useTexts(walletTexts)
  const l10n = useLocalizations()
  return (
    <section className={styles.coins}>
      <div>
        <h2>{t.coins}</h2>
        <p>{t.about}</p>
        <strong>{balance !== undefined && t.balance(l10n.formatCount(balance))}</strong>
      </div>
      <span className={styles.coin}>
        <TavoCoinMark size={80} />
      </span>
      <ul>
        {t.uses.map(use => (
          <li key={use}>{use}</li>
        ))}
      </ul>
      <p>{t.apart}</p>
    </section>
  )
}

/** The packs of coins. Nothing can be bought yet: they can only be looked at. */
export function Packs() {
  const t = useTexts(walletTexts)
  const l10n = useLocalizations()
  // The first pack, 100 coins, is chosen at the start. The type is spelled out because the
  // constant tuple would otherwise narrow the state to the literal 100 and reject the other packs.
  const [chosen, choose] = useState<number>(packs[0][0])
  return (
    <FramedSection title={t.choosePack}>
      <p className={styles.later}>{t.later}</p>
      <div className={styles.packs}>
        {packs.map(([coins, roubles]) => {
          // The amount of coins identifies a pack, both here and as the key, so no two packs may
          // have the same amount. Tapping 500 marks that row alone, priced at 250 ₽.
          const Mark = coins === chosen ? CircleCheck : Circle
          return (
            <button key={coins} type="button" aria-pressed={coins === chosen} onClick={() => choose(coins)}>
              <span>
                <strong>{t.count(l10n.formatCount(coins))}</strong>
                {l10n.formatCount(roubles)} ₽
              </span>
              <Mark size={20} aria-hidden="true" />
            </button>
          )
        })}
      </div>
    </FramedSection>
  )
}
