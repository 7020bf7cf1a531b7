import { useLayoutEffect, useRef } from 'react'
import { FramedSection } from '@/app/widgets/layout/framed_section'
import { ScrollBody } from '@/app/widgets/layout/scroll_body'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { purchaseTexts } from '@/features/subscriptions/presentation/purchase_texts'
import { SubscriptionPurchaseForm } from '@/features/subscriptions/presentation/subscription_purchase_form'
import styles from '@/features/subscriptions/presentation/subscriptions.module.css'
import { TavoPlusBenefits, useBenefitsTitle } from '@/features/subscriptions/presentation/tavo_plus_benefits'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { myProfileProvider } from '../own/my_profile'
import { TavoPlusProfileSettings } from './tavo_plus_settings'

/** What Tavo+ gives, and how to get it or give it. The member to give it to, if any, is the page's `extra`. */
export default function TavoPlusScreen() {
  const t = useTexts(purchaseTexts)
  const { page } = usePage()
  const member = page.extra as UserSummary | undefined
  const body = useRef<HTMLDivElement>(null)
  const plans = useRef<HTMLDivElement>(null)
  const outcome = useRef<HTMLDivElement>(null)
  const hasTavoPlus = useWatch(myProfileProvider, ({ value }) => value?.user.hasTavoPlus === true)
  useLayoutEffect(() => {
    // Whoever came to give Tavo+ to somebody sees the plans first.
    if (member) body.current!.scrollTop = plans.current!.offsetTop - plans.current!.parentElement!.offsetTop
  }, [member])
  useLayoutEffect(() => {
    // Whoever has just paid reads that, though the settings come in above.
    if (hasTavoPlus) outcome.current?.scrollIntoView({ block: 'nearest' })
  }, [hasTavoPlus])
  return (
    <>
      <TopBar />
      <ScrollBody ref={body}>
        <div className={styles.sections}>
          <TavoPlusProfileSettings />
          <div ref={plans}>
            <FramedSection title={t.choosePlan}>
              <SubscriptionPurchaseForm preset={member} outcome={outcome} />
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
