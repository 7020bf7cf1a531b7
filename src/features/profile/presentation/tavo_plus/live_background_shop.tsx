/*
 * Sells live backgrounds and puts them on the profile. A tap in the grid opens a preview sheet,
 * where a background is bought first and applied in a second step. Buying goes to the catalog
 * controller, while applying closes the sheet with true and lets the shop call choose. Grid and
 * preview watch the same catalog provider, so a purchase in the sheet shows in both. The exported
 * views take everything as props and leave the providers to the components around them.
 */
import { useState } from 'react'
import { TavoCoinMark } from '@/app/widgets/avatar/tavo_coin_mark'
import { Button, Spinner } from '@/app/widgets/button/button'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { ErrorRetry } from '@/app/widgets/states/states'
import { sessionLeaseProvider } from '@/core/auth/session'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import {
  type LiveBackground,
  type ProfileBackground,
  profileBackgroundNames,
} from '@/features/people/domain/profile_background'
import type { Loaded } from '@/platform/container/container'
import { useOperations, useScope, useWatch } from '@/platform/container/react'
import { BackgroundView } from '../background_view'
import { BackgroundTile } from './background_picker'
import styles from './backgrounds.module.css'
import {
  type LiveBackgroundCatalog,
  type LiveBackgroundOffer,
  liveBackgroundCatalogProvider,
} from './live_background_catalog'

/**
 * Coins come in as strings because formatCount has already written them in the member's language.
 */
export const shopTexts = texts({
  en: {
    title: 'Live backgrounds',
    balance: (coins: string) => `Balance: ${coins} Tavo Coins`,
    current: 'On your profile',
    purchased: 'Purchased',
    price: (coins: string) => `${coins} coins`,
    tooFewCoins: "You don't have enough Tavo Coins",
    apply: 'Apply to profile',
    buy: (coins: string) => `Buy for ${coins} Tavo Coins`,
  },
  ru: {
    title: 'Живые фоны',
    balance: coins => `Баланс: ${coins} Tavo Coins`,
    current: 'На вашем профиле',
    purchased: 'Куплено',
    price: coins => `${coins} коинов`,
    tooFewCoins: 'Недостаточно Tavo Coins',
    apply: 'Применить к профилю',
    buy: coins => `Купить за ${coins} Tavo Coins`,
  },
})

interface ShopProps {
  /** What the member's profile has now. */
  current: ProfileBackground
  /**
   * Called only after "Apply" in the preview, never by a purchase alone.
   */
  choose: (background: LiveBackground) => void
}

export function LiveBackgroundShop({ current, choose }: ShopProps) {
  const scope = useScope()
  const { showAppSheet } = useDialogs()
  const catalog = useOperations(liveBackgroundCatalogProvider)
  const look = async (background: LiveBackground) => {
    // Taken before the sheet opens, since the account may change while it is open.
    const lease = scope.read(sessionLeaseProvider)
    const isWanted = await showAppSheet<true>(close => (
      <LiveBackgroundPreview background={background} current={current} apply={() => close(true)} />
    ))
    // Closing the sheet in another way than by "Apply" doesn't give true. The lease keeps a choice
    // made under one account from being applied under the next.
    if (isWanted && lease.isCurrent) choose(background)
  }
  return (
    <LiveBackgroundShopView
      catalog={useWatch(liveBackgroundCatalogProvider)}
      current={current}
      look={look}
      retry={() => catalog.refreshQuietly()}
    />
  )
}

interface ShopViewProps {
  catalog: Loaded<LiveBackgroundCatalog>
  current: ProfileBackground
  look: (background: LiveBackground) => unknown
  retry: () => unknown
}

export function LiveBackgroundShopView({ catalog, current, look, retry }: ShopViewProps) {
  const t = useTexts(shopTexts)
  const l10n = useLocalizations()
  // A value goes before busy and error, so the grid stays while a refresh runs or after it fails.
  // Spinner and retry appear only when there is nothing to show.
  const { value, busy, error } = catalog
  // The order matters: a background on the profile says so even if it is also owned. Otherwise an
  // owned one reads "Purchased", and one for 400 reads "400 coins".
  const below = ({ background, owned, coinPrice }: LiveBackgroundOffer) => {
    if (background === current) return t.current
    return owned ? t.purchased : t.price(l10n.formatCount(coinPrice))
  }
  return (
    <>
      <AppSheetHeader title={t.title} />
      {value ? (
        <>
          <p className={styles.balance}>
            <TavoCoinMark size={24} />
            {t.balance(l10n.formatCount(value.balance))}
          </p>
          <div className={styles.grid}>
            {value.backgrounds.map(offer => (
              <BackgroundTile
                key={offer.background}
                background={offer.background}
                isCurrent={offer.background === current}
                onClick={() => look(offer.background)}
              >
                {below(offer)}
              </BackgroundTile>
            ))}
          </div>
        </>
      ) : (
        <div className={styles.waiting}>
          {busy ? <Spinner size={32} stroke={3} /> : <ErrorRetry error={error} onRetry={retry} />}
        </div>
      )}
    </>
  )
}

interface PreviewProps {
  background: LiveBackground
  current: ProfileBackground
  apply: () => void
}

/**
 * Watches the catalog itself and not a copy from the grid, so the open sheet turns from "Buy" to
 * "Apply" once the purchase is in.
 */
function LiveBackgroundPreview(props: PreviewProps) {
  const { background } = props
  const catalog = useOperations(liveBackgroundCatalogProvider)
  const [isBuying, setIsBuying] = useState(false)
  // There is no catch: a failure ends the busy state and then passes on to whoever called buy.
  const buy = async () => {
    setIsBuying(true)
    try {
      await catalog.buy(background)
    } finally {
      setIsBuying(false)
    }
  }
  return (
    <LiveBackgroundPreviewView
      {...props}
      catalog={useWatch(liveBackgroundCatalogProvider).value}
      isBuying={isBuying}
      buy={buy}
    />
  )
}

interface PreviewViewProps extends PreviewProps {
  catalog: LiveBackgroundCatalog | undefined
  isBuying: boolean
  buy: () => unknown
}

/** A live background as it moves, with the button that buys or applies it. */
export function LiveBackgroundPreviewView(props: PreviewViewProps) {
  const { background, current, catalog, isBuying, buy, apply } = props
  const t = useTexts(shopTexts)
  const names = useTexts(profileBackgroundNames)
  const l10n = useLocalizations()
  // Undefined while the catalog is not loaded or doesn't list this background. The preview then
  // moves without any button below it.
  const offer = catalog?.backgrounds.find(each => each.background === background)
  // An exact balance is enough: 400 coins buy a background for 400, and 399 don't. The assertion
  // holds because an offer can only come from a catalog.
  const isAffordable = offer !== undefined && catalog!.balance >= offer.coinPrice
  // Ownership is checked before the balance counts. After a purchase for 400 out of 500, the
  // remaining 100 would no longer pay the price, yet the member sees "Apply" and no word about too
  // few coins. A background already on the profile gets a disabled button, as there is nothing
  // left to do.
  return (
    <>
      <AppSheetHeader title={names[background]} />
      <div className={styles.stage}>
        <BackgroundView background={background} moves />
      </div>
      {offer && (
        <div className={styles.purchase}>
          {!offer.owned && !isAffordable && <p>{t.tooFewCoins}</p>}
          {background === current ? (
            <Button disabled>{t.current}</Button>
          ) : offer.owned ? (
            <Button onClick={apply}>{t.apply}</Button>
          ) : (
            <Button busy={isBuying} disabled={!isAffordable} onClick={buy}>
              {t.buy(l10n.formatCount(offer.coinPrice))}
            </Button>
          )}
        </div>
      )}
    </>
  )
}
