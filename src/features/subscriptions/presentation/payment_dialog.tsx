/*
 * Shows the recipient, term and price of an order and pays it through the shared purchase
 * controller once confirmed. Success closes the dialog; a failure leaves it open as long as the
 * order is still pending. `isPaying` holds the guard and both buttons for as long as the attempt
 * lasts.
 */
import { useState } from 'react'
import { Button } from '@/app/widgets/button/button'
import { Dialog } from '@/app/widgets/dialogs/dialog'
import { countedTexts } from '@/core/l10n/counted_texts'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { useOperations, useScope } from '@/platform/container/react'
import { useGuard } from '@/platform/navigation/use_page'
import type { SubscriptionCheckout } from '../domain/subscription_checkout'
import { formatPlanPrice } from './plan_texts'
import { purchaseTexts } from './purchase_texts'
import { type PurchaseKey, subscriptionPurchaseProvider } from './subscription_purchase'

interface PaymentDialogProps {
  /**
   * Must be the key the receipt was obtained under, since it selects the controller that pays.
   */
  purchaseKey: PurchaseKey
  receipt: SubscriptionCheckout
  /** The name of whoever gets the subscription. */
  recipient: string
  close: () => void
}

/** Asks once more before an order is paid. While that is under way, nobody leaves. */
export function PaymentDialog({ purchaseKey, receipt, recipient, close }: PaymentDialogProps) {
  const t = useTexts(purchaseTexts)
  const l10n = useLocalizations()
  const scope = useScope()
  const provider = subscriptionPurchaseProvider(purchaseKey)
  const purchase = useOperations(provider)
  const [isPaying, setIsPaying] = useState(false)
  useGuard(isPaying ? () => false : undefined)

  const pay = async () => {
    setIsPaying(true)
    try {
      // The controller compares this id with its current order and refuses if the member has
      // looked at another one.
      await purchase.pay(receipt.id)
      close()
    } catch (error) {
      // The order has ended in another way meanwhile: the form below says how.
      if (scope.read(provider).receipt?.status !== 'pending') close()
      // Thrown on even after closing, so the failure is not swallowed here.
      throw error
    } finally {
      // Runs after success and failure alike, so the guard does not outlast the attempt.
      setIsPaying(false)
    }
  }
  const { plan } = receipt
  const lines = [
    t.recipientIs(recipient),
    l10n.of(countedTexts).months(plan.months),
    formatPlanPrice(l10n, plan),
    t.testPayment,
  ]
  return (
    <Dialog title={t.confirmTitle} message={lines.join('\n')}>
      <Button kind="text" disabled={isPaying} onClick={close}>
        {t.cancel}
      </Button>
      <Button kind="text" busy={isPaying} onClick={pay} data-destructive={false}>
        {t.confirm}
      </Button>
    </Dialog>
  )
}
