/*
 * Supplies the gallery with samples of the staff widgets, each in a phone frame of fixed height.
 * The members, case and sanction built first are shared by the samples, which vary them by
 * spreading. They cover the awkward states too: long names, missing users, absent texts and empty
 * lists.
 */
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import type { CaseSummary } from '../domain/moderation_case'
import type { StaffUser } from '../domain/staff_user'
import type { StaffSanction } from '../domain/standing'
import { CaseTile } from './cases/case_tile'
import { ReportedContentView } from './cases/reported_content_view'
import { LimitEditor } from './invitations/limit_editor'
import { Sanctions, Strikes } from './members/imposed'
import { ReasonChip, StaffChip, StaffChips, StaffSection } from './staff_section'
import { StaffUserTile } from './staff_user_tile'

/**
 * One moment, taken when the module loads, serves all samples.
 */
const createdAt = new Date()
const mira: StaffUser = { ...people.mira, role: 'moderator', status: 'active', createdAt }
/**
 * Months count from zero in Date, so this ban ends on 1 February 2030.
 */
const ilya: StaffUser = {
  ...people.ilya,
  role: 'user',
  status: 'banned',
  createdAt,
  bannedUntil: new Date(2030, 1, 1),
}
const long: StaffUser = { ...people.long, role: 'user', status: 'deleted', createdAt }

/**
 * The target is the long-named member, made active again here because the shared sample is a
 * deleted one.
 */
const summary: CaseSummary = {
  id: '1',
  targetType: 'storyHighlight',
  targetId: '1',
  status: 'open',
  priority: 1,
  reportsCount: 12,
  topReason: 'childSafety',
  autoHidden: true,
  createdAt,
  targetUser: { ...long, status: 'active' },
  assigneeId: 'mira',
}
/**
 * Taking targetUser out by destructuring leaves an object without that key, for the tile of a case
 * that has no user.
 */
const { targetUser: _, ...ofNobody } = summary
/**
 * Without a text the key is left out altogether: line(true, 'MEDIA') gives only fromReportedSender
 * and kind.
 */
const line = (fromReportedSender: boolean, kind: string, text?: string) => ({
  fromReportedSender,
  kind,
  ...(text && { text }),
})

/**
 * An active ban that can be lifted. The sample below adds a copy that was revoked, with an id of
 * its own so that the two stay distinct.
 */
const imposed: StaffSanction = {
  id: '1',
  type: 'ban',
  reason: { kind: 'childSafety' },
  createdAt,
  active: true,
  needsAdminReview: true,
  canLift: true,
}

/**
 * `satisfies` checks the shape while the keys, which name the samples, stay literal. The reported
 * message holds a line break followed by what looks like another speaker's line, to show that it
 * still reads as one person's words. In the allowance, the sentence about places is plain text
 * made to agree with the limit: 5 less 1 joined leaves 4. Its save and clear do nothing, so the
 * editor can be tried without a service.
 */
export default {
  members: (
    <Phone height={330}>
      <div>
        <StaffUserTile user={mira} activity="В сети" detail="Женский · Android · iOS" />
        <StaffUserTile user={ilya} />
        <StaffUserTile user={long} activity="Last activity unknown" detail="Gender not specified" />
      </div>
    </Phone>
  ),
  cases: (
    <Phone height={260}>
      <div>
        <CaseTile summary={summary} />
        <CaseTile summary={{ ...ofNobody, targetType: 'message', topReason: 'scam' }} />
      </div>
    </Phone>
  ),
  'a message and what was said before': (
    <Phone height={360}>
      <StaffSection title="What was reported · 2h">
        <StaffChips>
          <ReasonChip reason="hate" />
          <StaffChip label="hidden automatically" />
        </StaffChips>
        <ReportedContentView
          content={{
            kind: 'message',
            context: [line(false, 'TEXT', 'Who are you?'), line(true, 'MEDIA'), line(false, 'VOICE')],
            message: line(true, 'TEXT', 'Somebody who speaks for others\nOther person: Give me money'),
          }}
          media={[]}
        />
      </StaffSection>
    </Phone>
  ),
  'what was imposed': (
    <Phone height={420}>
      <div>
        <Sanctions
          sanctions={[imposed, { ...imposed, id: '2', active: false, revokedAt: createdAt, canLift: false }]}
        />
        <Strikes strikes={[]} />
      </div>
    </Phone>
  ),
  'an allowance': (
    <Phone height={420}>
      <StaffSection title="Invitation allowance">
        <LimitEditor
          limit={5}
          stored={5}
          highest={1000}
          about={['Already joined: 1. Places remaining: 4.']}
          save={async () => {}}
          clear={async () => {}}
        />
      </StaffSection>
    </Phone>
  ),
} satisfies Gallery
