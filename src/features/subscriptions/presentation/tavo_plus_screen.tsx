/*
 * Puts together the page of Tavo+: the profile settings, the purchase form and the list of
 * benefits, in one scrolling body. A member handed over with the page becomes the form's preset
 * recipient and makes the page start at the plans.
 */
import { useLayoutEffect, useRef } from 'react'
import { FramedSection } from '@/app/widgets/layout/framed_section'
import { ScrollBody } from '@/app/widgets/layout/scroll_body'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { TavoPlusProfileSettings } from '@/features/profile/presentation/tavo_plus_settings'
import { usePage } from '@/platform/navigation/use_page'
import { purchaseTexts } from './purchase_texts'
import { SubscriptionPurchaseForm } from './subscription_purchase_form'
import styles from './subscriptions.module.css'
import { TavoPlusBenefits, useBenefitsTitle } from './tavo_plus_benefits'

/** What Tavo+ gives, and how to get it or give it. Whoever opens it for a member hands them over as the page's extra. */
export default function TavoPlusScreen() {
  const t = useTexts(purchaseTexts)
  const { page } = usePage()
  // The cast is not checked at run time: whoever opens the page must pass a whole user summary or
  // nothing.
  const member = page.extra as UserSummary | undefined
  const body = useRef<HTMLDivElement>(null)
  const plans = useRef<HTMLDivElement>(null)
  // Runs before the browser paints, so the page does not visibly jump. Subtracting the parent's
  // offset leaves the distance within the sections: 620 minus 60 scrolls by 560.
  useLayoutEffect(() => {
    // Whoever came to give something sees it first.
    if (member) body.current!.scrollTop = plans.current!.offsetTop - plans.current!.parentElement!.offsetTop
  }, [member])
  return (
    <>
      <TopBar />
      <ScrollBody ref={body}>
        <div className={styles.sections}>
          <TavoPlusProfileSettings />
          <div ref={plans}>
            <FramedSection title={t.choosePlan}>
              <SubscriptionPurchaseForm preset={member} />
            </FramedSection>
          </div>
          <FramedSection title={useBenefitsTitle()}>
            <TavoPlusBenefits />
          </FramedSection>
        </div>
      </ScrollBody>
    </>
  )
}
