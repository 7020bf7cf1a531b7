/*
 * Collects whom Tavo+ is for and for how many months, then hands both to the purchase kept under
 * exactly this pair. The form owns the choices and the busy flag. Once a plan and a recipient's id
 * are both known, it draws the order, which watches the purchase's receipt and shows either a
 * result or the button for the next step. While a step runs, the flag held by the form locks the
 * choices too. Only test mode goes on to the payment dialog; otherwise the button just runs the
 * checkout.
 */
import { Check, ChevronRight, Gift } from 'lucide-react'
import { type RefObject, useState } from 'react'
import { Button } from '@/app/widgets/button/button'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { Segments } from '@/app/widgets/fields/segments'
import { ListRow } from '@/app/widgets/rows/list_row'
import { ErrorRetry } from '@/app/widgets/states/states'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { subscriptionCommerceProvider } from '../domain/subscription_commerce'
import { PaymentDialog } from './payment_dialog'
import { planLabel } from './plan_texts'
import { purchaseTexts } from './purchase_texts'
import { RecipientPicker } from './recipient_picker'
import { type PurchaseKey, subscriptionPurchaseProvider } from './subscription_purchase'
import styles from './subscriptions.module.css'
import { entitlementProvider } from './tavo_plus'

interface SubscriptionPurchaseFormProps {
  /** Whom the form was opened for. */
  preset: UserSummary | undefined
  /** Gets what says how a purchase has ended. */
  outcome: RefObject<HTMLDivElement | null>
}

/** Buys Tavo+ for oneself or for somebody else. */
export function SubscriptionPurchaseForm({ preset, outcome }: SubscriptionPurchaseFormProps) {
  const t = useTexts(purchaseTexts)
  const l10n = useLocalizations()
  const memberId = useWatch(sessionUserIdProvider)
  const { mode, plans } = useWatch(subscriptionCommerceProvider)
  const { showAppSheet } = useDialogs()
  // A preset member makes the form start as a gift to them; without one it starts as a purchase
  // for oneself.
  const [isGift, setIsGift] = useState(preset !== undefined)
  const [recipient, setRecipient] = useState(preset)
  // No plan is chosen at first, so the disabled button stands in for the order until one is
  // tapped.
  const [months, setMonths] = useState<number>()
  const [isBusy, setIsBusy] = useState(false)
  // A gift without a chosen recipient gives undefined here, never the member's own id, so it
  // cannot turn into a purchase for oneself. The recipient stays in state when the member switches
  // to their own purchase and back.
  const recipientId = isGift ? recipient?.id : memberId

  const chooseRecipient = async () => {
    const chosen = await showAppSheet<UserSummary>(close => <RecipientPicker choose={close} />)
    // A sheet that ends without a choice leaves the earlier recipient in place.
    if (chosen) setRecipient(chosen)
  }
  return (
    <div className={styles.form}>
      <p className={styles.notice}>{mode === 'test' ? t.testPayment : t.notYet}</p>
      <Segments
        label={t.forWhom}
        options={[
          { value: false, label: t.forMyself },
          { value: true, label: t.gift },
        ]}
        value={isGift}
        onChanged={setIsGift}
        disabled={isBusy}
      />
      {isGift && (
        <ListRow
          icon={<Gift aria-hidden="true" />}
          title={recipient?.displayName ?? t.recipient}
          subtitle={recipient?.username && `@${recipient.username}`}
          trailing={<ChevronRight aria-hidden="true" />}
          disabled={isBusy}
          onClick={chooseRecipient}
        />
      )}
      {plans.map(plan => (
        <button
          key={plan.months}
          type="button"
          className={styles.plan}
          aria-pressed={plan.months === months}
          disabled={isBusy}
          onClick={() => setMonths(plan.months)}
        >
          {planLabel(l10n, plan)}
          {plan.months === months && <Check aria-hidden="true" />}
        </button>
      ))}
      {months !== undefined && recipientId !== undefined ? (
        <Order
          key={`${months} ${recipientId}`}
          purchaseKey={{ months, recipientId }}
          recipient={isGift ? recipient : undefined}
          outcome={outcome}
          isBusy={isBusy}
          setIsBusy={setIsBusy}
        />
      ) : (
        <Button disabled>{mode === 'test' ? t.next : t.check}</Button>
      )}
    </div>
  )
}

interface OrderProps extends Pick<SubscriptionPurchaseFormProps, 'outcome'> {
  /**
   * Its two parts also make up the React key of the order, so another plan or recipient mounts a
   * fresh one.
   */
  purchaseKey: PurchaseKey
  /** Whom it is a gift for. */
  recipient: UserSummary | undefined
  /**
   * Held by the form and not here, because the choices above the order must be locked as well.
   */
  isBusy: boolean
  setIsBusy: (isBusy: boolean) => void
}

/** How the purchase stands, and its next step. */
function Order({ purchaseKey, recipient, outcome, isBusy, setIsBusy }: OrderProps) {
  const t = useTexts(purchaseTexts)
  const l10n = useLocalizations()
  const isTest = useWatch(subscriptionCommerceProvider).mode === 'test'
  const { receipt, orderId, error, busy } = useWatch(subscriptionPurchaseProvider(purchaseKey))
  const purchase = useOperations(subscriptionPurchaseProvider(purchaseKey))
  const entitlement = useOperations(entitlementProvider)
  // Undefined until the service's answer is known, which is not the same as having no Tavo+.
  const own = useWatch(entitlementProvider, ({ value }) => value)
  const { nav, page } = usePage()
  // A member's own purchases add up to one time, whose end only the service knows.
  const paidUntil = (recipient ? undefined : own?.expiresAt) ?? receipt?.expiresAt
  // The strict comparison matters: while the entitlement is still unknown, a paid receipt goes on
  // showing as activated. Gifts are never over here, since the entitlement is the buyer's and not
  // the recipient's.
  const isOver = !recipient && own?.isActive === false

  // Runs one step at a time: a call made while busy returns without doing the work. The flag is
  // cleared even when the work throws, otherwise the whole form would stay locked.
  const working = async (work: () => Promise<unknown>) => {
    if (isBusy) return
    setIsBusy(true)
    try {
      await work()
    } finally {
      setIsBusy(false)
    }
  }
  // Leaves `now` undefined when the step was dropped or the entitlement turned out to be active
  // after all; the check of the status below then ends it without a dialog. For a paid order whose
  // time is over, the order is closed before the checkout.
  const proceed = async () => {
    let now: Awaited<ReturnType<typeof purchase.checkout>>
    await working(async () => {
      if (isTest && receipt?.status === 'paid') {
        // Nobody pays twice: another order begins only when the service says so at this moment.
        await entitlement.refresh()
        if (entitlement.state.value?.isActive) return
        await purchase.close()
      }
      now = await purchase.checkout()
    })
    // Whoever has gone elsewhere meanwhile is not asked to pay there.
    if (!isTest || now?.status !== 'pending' || nav.top !== page) return
    // A constant keeps the narrowed type inside the dialog's callback, which a reassigned variable
    // would lose.
    const reviewed = now
    await nav.open('popup', dialog => (
      <PaymentDialog
        purchaseKey={purchaseKey}
        receipt={reviewed}
        recipient={recipient ? nameOf(recipient) : t.forMyself}
        close={() => nav.close(dialog)}
      />
    ))
    // The new state of the member's Tavo+ may have pushed the result out of sight.
    outcome.current?.scrollIntoView({ block: 'nearest' })
  }
  const newPurchase = isTest && (
    <Button kind="text" disabled={isBusy} onClick={() => working(() => purchase.close())}>
      {t.newPurchase}
    </Button>
  )

  // A member's own paid order whose time has ended skips this result and reaches the button below,
  // so that Tavo+ can be bought again.
  if (receipt?.status === 'paid' && !isOver)
    return (
      <div ref={outcome} className={styles.state} role="status">
        <strong>{recipient ? t.delivered : t.activated}</strong>
        {paidUntil && <p>{t.activeUntil(l10n.formatDateTime(paidUntil))}</p>}
        {newPurchase}
      </div>
    )
  // An order that ended unpaid offers no further checkout; in test mode it can be closed to make
  // room for a new one.
  if (receipt?.status === 'cancelled' || receipt?.status === 'expired')
    return (
      <div ref={outcome} className={styles.state} role="status">
        <p>{receipt.status === 'cancelled' ? t.closed : t.expired}</p>
        {newPurchase}
      </div>
    )
  // Reached without a receipt, with a pending one, or with an own paid one that is over. Outside
  // test mode the button needs an order to ask about, so it stays disabled without an order id.
  return (
    <>
      {error !== undefined && <ErrorRetry error={error} onRetry={proceed} />}
      <Button busy={isBusy} disabled={!isTest && (busy || orderId === undefined)} onClick={proceed}>
        {isTest ? t.next : t.check}
      </Button>
      {isTest && receipt?.status === 'pending' && <p className={styles.hint}>{t.onlyOnce}</p>}
    </>
  )
}

const nameOf = ({ displayName, username }: UserSummary) =>
  username === undefined ? displayName : `${displayName} (@${username})`
