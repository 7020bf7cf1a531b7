import type { Json } from '@/core/json'
import { readUserSummary, type UserSummary } from '@/features/people/domain/user_summary'
import type { LiveEvent } from '../../domain/live_event'

/** Who is on stage with a host, and who might be. */
export interface HostStage {
  readonly guests: readonly UserSummary[]
  /** Who asks to join, the first to ask first. */
  readonly asks: readonly UserSummary[]
  /** Who has not answered yet. */
  readonly invites: readonly UserSummary[]
  /** Nobody can ask. */
  readonly closed: boolean
}

export const readHostStage = (json: Json): HostStage => ({
  guests: json.list('guests', readUserSummary),
  asks: json.list('asks', readUserSummary),
  invites: json.list('invites', readUserSummary),
  closed: json.boolean('closed'),
})

type People = 'guests' | 'asks' | 'invites'

export const withoutPerson = (stage: HostStage, people: People, userId: string): HostStage => ({
  ...stage,
  [people]: stage[people].filter(({ id }) => id !== userId),
})

/** Puts a person at the end. Who was in the list already moves there. On stage, nobody waits for an answer any more. */
export const withPerson = (stage: HostStage, people: 'asks' | 'invites', user: UserSummary): HostStage =>
  stage.guests.some(({ id }) => id === user.id)
    ? stage
    : { ...stage, [people]: [...withoutPerson(stage, people, user.id)[people], user] }

export function withStageEvent(stage: HostStage, event: LiveEvent): HostStage {
  switch (event.kind) {
    case 'guests': {
      const invites = stage.invites.filter(({ id }) => !event.guests.some(each => each.id === id))
      return { ...stage, guests: event.guests, invites }
    }
    case 'asked':
      return withPerson(stage, 'asks', event.user)
    case 'askDropped':
      return withoutPerson(stage, 'asks', event.userId)
    case 'inviteAnswered':
      return withoutPerson(stage, 'invites', event.userId)
    default:
      return stage
  }
}
