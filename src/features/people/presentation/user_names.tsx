import { Fragment } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { UserSummary } from '../domain/user_summary'
import { UserNameSpan } from './user_name'

const joints = texts({ en: { and: ' and ' }, ru: { and: ' и ' } })

interface UserNamesProps {
  users: readonly UserSummary[]
  /** Names members by their username, if they have one. */
  handles?: boolean
  isLink?: boolean
  badgeSize?: number
}

/** Several members inside of a sentence: "A, B and C". */
export function UserNames({ users, handles = false, isLink = false, badgeSize = 14 }: UserNamesProps) {
  const { and } = useTexts(joints)
  return users.map((user, i) => (
    <Fragment key={user.id}>
      {i > 0 && (i === users.length - 1 ? and : ', ')}
      <UserNameSpan
        user={user}
        text={handles ? user.username : undefined}
        isLink={isLink}
        badgeSize={badgeSize}
      />
    </Fragment>
  ))
}
