import { LoadedValue } from '@/core/values/loaded_value'
import { keepTrue } from '@/core/values/upkeep'
import { controllerFamily } from '@/platform/container/container'
import { pendingInvitationProvider } from './pending_invitation_controller'

/** The check of an invitation that somebody looks at. Whoever leaves it does not get it in hand any more. */
export const invitationCheckProvider = controllerFamily(
  'invitationCheck',
  (ref, code: string) => {
    const left = new AbortController()
    ref.onDispose(() => left.abort())
    const pending = ref.read(pendingInvitationProvider.controller)
    const check = new LoadedValue(() => pending.open(code, left.signal))
    keepTrue(ref, check)
    void check.refreshQuietly()
    return check
  },
  { endsWhenLeft: true },
)
