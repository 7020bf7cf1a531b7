import { sessionUserIdProvider } from '@/core/auth/session'
import { reporter } from '@/core/errors/reporter'
import { UserFacingError } from '@/core/errors/user_facing_error'
import type { Events } from '@/core/events'
import { Controller, controllerProvider } from '@/platform/container/container'
import { type PeopleRepository, peopleRepositoryProvider } from '../data/people_repository'
import {
  type RelationAction,
  type RelationChange,
  relationChangesProvider,
  relationNewsProvider,
} from '../data/relations'

/**
 * Changes the member's relations: the only way to do so. The state says what is under way, by the other member's
 * id, so that every page and row that shows them can tell.
 */
export class PeopleActions extends Controller<ReadonlyMap<string, RelationAction>> {
  constructor(
    private readonly people: PeopleRepository,
    private readonly changes: Events<RelationChange>,
    private readonly news: Events<void>,
    private readonly myId: string | undefined,
  ) {
    super(new Map())
  }

  /** Does nothing while something else is under way with this member. */
  async run(action: RelationAction, userId: string): Promise<void> {
    if (!this.isCurrent || this.state.has(userId)) return
    this.state = new Map(this.state).set(userId, action)
    try {
      const outcome = await this.people[action](userId)
      if (this.isCurrent) this.changes.tell({ userId, action, outcome })
    } catch (error) {
      // After the session has ended, nobody is told of the failure.
      if (!this.isCurrent) return
      // When only the answer was lost, the change is in force.
      this.news.tell()
      throw error
    } finally {
      this.state = new Map([...this.state].filter(([id]) => id !== userId))
    }
  }

  /** Tells the service that the member has seen the profile of another one. */
  async recordVisit(userId: string): Promise<void> {
    if (!this.isCurrent || this.myId === undefined || userId === this.myId) return
    try {
      await this.people.recordVisit(userId)
    } catch (error) {
      if (!(error instanceof UserFacingError)) throw error
      reporter.recordMessage(`profile visit not recorded: ${error.name}`)
    }
  }
}

export const peopleActionsProvider = controllerProvider(
  'peopleActions',
  ref =>
    new PeopleActions(
      ref.watch(peopleRepositoryProvider),
      ref.watch(relationChangesProvider),
      ref.watch(relationNewsProvider),
      ref.watch(sessionUserIdProvider),
    ),
  // What the member pressed is done, also when they leave the page at once.
  { keepAlive: true },
)
