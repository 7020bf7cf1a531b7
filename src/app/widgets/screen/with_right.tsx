import type { ReactNode } from 'react'
import { meProvider } from '@/core/auth/me'
import { myPermissionsProvider, type Permission } from '@/core/auth/permissions'
import { ApiException } from '@/core/network/api_exception'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { ContentToCome } from '../states/states'
import { TopBar } from '../top_bar/top_bar'

interface WithRightProps {
  /** The right that the screen needs. When absent, everybody may see it. */
  right: Permission | undefined
  children: ReactNode
}

/** A screen for some of the staff. Whoever loses the right loses it at once. */
export function WithRight({ right, children }: WithRightProps) {
  const isAllowed = useWatch(myPermissionsProvider, permissions => !right || permissions.has(right))
  return isAllowed ? children : <Refusal />
}

function Refusal() {
  const me = useOperations(meProvider)
  const { value, busy, error } = useWatch(meProvider)
  const { page } = usePage()
  return (
    <>
      {page.kind !== 'sheet' && <TopBar />}
      <ContentToCome
        busy={busy}
        error={value ? new ApiException({ statusCode: 403 }) : error}
        {...(!value && { onRetry: () => me.refreshQuietly() })}
      />
    </>
  )
}
