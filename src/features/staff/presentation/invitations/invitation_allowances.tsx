/*
 * Edits the common invitation allowance and the individual one of a member, both with the same
 * LimitEditor. Each component loads its value, hands the editor the limit and the paragraphs about
 * it, and saves through the staff actions. After a save the loaded value is updated in place. That
 * changes the editor's key, and the editor starts again from the new value.
 */
import { ScrollBody } from '@/app/widgets/layout/scroll_body'
import { ContentToCome } from '@/app/widgets/states/states'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import { staffActionsProvider } from '../staff_actions'
import { StaffSection } from '../staff_section'
import { invitationPolicyProvider, userInvitationLimitProvider } from '../staff_values'
import { LimitEditor } from './limit_editor'

const allowanceTexts = texts({
  en: {
    title: 'Invitation allowance',
    common:
      'Common allowance for users and moderators without an individual setting. People who have already joined count towards it. Set 0 to stop new invitations.',
    individual:
      'Individual lifetime allowance for this user. Changes apply to the current QR code and keep the count of people already invited.',
    usage: (joined: number, remaining: number) =>
      `Already joined: ${joined}. Places remaining: ${remaining}.`,
    commonIs: (limit: number) => `Common allowance: ${limit}.`,
  },
  ru: {
    title: 'Лимит приглашений',
    common:
      'Общий лимит для пользователей и модераторов без персональной настройки. Уже присоединившиеся люди учитываются. Значение 0 останавливает новые приглашения.',
    individual:
      'Персональный лимит пользователя за всё время. Изменение действует на текущий QR-код и не обнуляет число уже приглашённых.',
    usage: (joined, remaining) => `Уже присоединились: ${joined}. Осталось мест: ${remaining}.`,
    commonIs: limit => `Общий лимит: ${limit}.`,
  },
})

/** How many people each member may invite who has no allowance of their own. */
export function CommonAllowanceTab() {
  const t = useTexts(allowanceTexts)
  const { value: policy, error, busy } = useWatch(invitationPolicyProvider)
  const reload = useOperations(invitationPolicyProvider)
  const actions = useOperations(staffActionsProvider)
  // The policy is an object, so an allowance of 0 still passes this check and can be edited.
  if (!policy) return <ContentToCome {...{ error, busy }} onRetry={() => reload.refreshQuietly()} />
  const { perPerson, maxLimit } = policy
  return (
    <ScrollBody>
      <StaffSection title={t.title}>
        <LimitEditor
          key={perPerson}
          limit={perPerson}
          stored={perPerson}
          highest={maxLimit}
          about={[t.common]}
          save={async wanted => {
            await actions.setInvitationPolicy(wanted)
            // Runs after the request has succeeded, so a failed save leaves the old allowance on
            // display. Going from 5 to 8 changes the key from 5 to 8 and mounts a fresh editor.
            reload.update(now => ({ ...now, perPerson: wanted }))
          }}
        />
      </StaffSection>
    </ScrollBody>
  )
}

/**
 * The individual allowance of one member, as a section to place among others. The title stays in
 * place while the value is loading or has failed.
 */
export function AllowanceSection({ memberId }: { memberId: string }) {
  const t = useTexts(allowanceTexts)
  const { value, error, busy } = useWatch(userInvitationLimitProvider(memberId))
  const reload = useOperations(userInvitationLimitProvider(memberId))
  const actions = useOperations(staffActionsProvider)
  if (!value)
    return (
      <StaffSection title={t.title}>
        <ContentToCome {...{ error, busy }} onRetry={() => reload.refreshQuietly()} />
      </StaffSection>
    )
  const { limit, override, defaultLimit, joined, remaining, maxLimit } = value
  // The key holds both values because the limit alone may not change. With a common allowance of 5
  // and no override the key is "5 undefined"; saving an individual 5 makes it "5 5". Since stored
  // is the override and not the limit, that save of an equal number is not skipped. Clearing is
  // offered only while there is an override.
  return (
    <StaffSection title={t.title}>
      <LimitEditor
        key={`${limit} ${override}`}
        limit={limit}
        stored={override}
        highest={maxLimit}
        about={[t.individual, t.usage(joined, remaining), t.commonIs(defaultLimit)]}
        save={async wanted => {
          await actions.setInvitationLimit(memberId, wanted)
          // The saved number is now both the override and the limit in force, so both are set
          // together.
          reload.update(now => ({ ...now, limit: wanted, override: wanted }))
        }}
        clear={
          override === undefined
            ? undefined
            : async () => {
                await actions.clearInvitationLimit(memberId)
                // Takes the override out of the object, which hides the button for clearing, and
                // puts the limit back to the common one. With a common 5 and an override of 8 the
                // key goes from "8 8" to "5 undefined".
                reload.update(({ override: _, ...now }) => ({ ...now, limit: now.defaultLimit }))
              }
        }
      />
    </StaffSection>
  )
}
