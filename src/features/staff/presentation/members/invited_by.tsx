/*
 * Shows the chain of inviters through which a member joined, and how many people came through that
 * member. `InvitedBy` loads the chain and shows a waiting or error state with a retry until there
 * is a value; `Chain` then draws it.
 */
import { CornerDownRight } from 'lucide-react'
import { usePagePart } from '@/app/widgets/paged/pull_to_refresh'
import { ContentToCome } from '@/app/widgets/states/states'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import type { InviteChain } from '../../domain/invitations'
import { StaffSection } from '../staff_section'
import { StaffUserTile } from '../staff_user_tile'
import { inviteChainProvider } from '../staff_values'
import styles from './invited_by.module.css'

const chainTexts = texts({
  en: {
    title: 'Invited by',
    root: 'One of the first accounts: joined with a platform invitation',
    // `tree` is a string, not a number, because it may carry a plus sign.
    counts: (invited: number, tree: string) => `Invited ${invited} · ${tree} joined through them`,
  },
  ru: {
    title: 'Кто пригласил',
    root: 'Один из первых аккаунтов: пришёл по приглашению платформы',
    counts: (invited, tree) => `Приглашено: ${invited} · всего пришло через них: ${tree}`,
  },
})

/** How a member came to Tavo, and how many came through them. */
export function InvitedBy({ memberId }: { memberId: string }) {
  const t = useTexts(chainTexts)
  // The value is asked first, so a chain once loaded stays in view even if a later reload fails
  // and leaves it in place.
  const { value, error, busy } = useWatch(inviteChainProvider(memberId))
  const reload = useOperations(inviteChainProvider(memberId))
  // Hands the reload to the surrounding page, as this section loads its data apart from the
  // member's record.
  usePagePart(reload)
  return (
    <StaffSection title={t.title}>
      {value ? (
        <Chain {...value} />
      ) : (
        <ContentToCome {...{ error, busy }} onRetry={() => reload.refreshQuietly()} />
      )}
    </StaffSection>
  )
}

/**
 * For a root account a sentence stands in for the chain. The counts follow in both cases. A capped
 * tree is marked as a lower bound: 500 with `treeCapped` reads "500+". Every inviter after the
 * first gets an arrow.
 */
function Chain({ chain, root, invited, tree, treeCapped }: InviteChain) {
  const t = useTexts(chainTexts)
  return (
    <>
      {root ? (
        <p>{t.root}</p>
      ) : (
        chain.map((inviter, i) => (
          <div key={inviter.id} className={styles.inviter}>
            {i > 0 && <CornerDownRight size={16} aria-hidden="true" />}
            <StaffUserTile user={inviter} />
          </div>
        ))
      )}
      <p className={styles.counts}>{t.counts(invited, `${tree}${treeCapped ? '+' : ''}`)}</p>
    </>
  )
}
