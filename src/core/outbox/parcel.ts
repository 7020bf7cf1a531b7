import type { Provider } from '@/platform/container/container'
import type { Json, JsonObject } from '../json'
import type { Texts } from '../l10n/texts'
import type { ApiException } from '../network/api_exception'

/** By name. What a name stands for never changes: another file gets another name. */
export type ParcelFiles = Readonly<Record<string, Blob>>

/** Something that a member has sent off, until the service has it. */
export interface Parcel<Content = unknown> {
  /** Given once: however often the parcel leaves, the service makes one thing of it. */
  readonly id: string
  readonly kind: string
  /** Parcels of one line leave one after the other, in the order of the taps. */
  readonly line: string
  readonly sentAt: Date
  readonly content: Content
  readonly files: ParcelFiles
  /** Why the service refused it: it waits for the member. */
  readonly failure?: ApiException
  /** The member has heard of the failure. */
  readonly isTold?: boolean
  /** An attempt that left at this time got no answer: the service may have the parcel. */
  readonly doubtfulSince?: Date
  /**
   * By the service's clock, in milliseconds: it had nothing of the parcel before. The phone's clock may be set right while
   * the parcel waits. Absent if the service's time was not known by then.
   */
  readonly notBefore?: number
  /** What the service calls the thing that it has made of the parcel, if the kind of that has `idOf`. */
  readonly madeAs?: string
  /** The same of what has arrived in this line before: with the same words, it might be taken for this parcel. */
  readonly others?: readonly string[]
  /** Since this time service or app have failed at the parcel, though there was a line. */
  readonly failingSince?: Date
  /** Taken back by its member, who sees it no more. It is kept until the service is sure to have nothing of it. */
  readonly isWithdrawn?: boolean
  /**
   * The ids of the parcels that were taken back for this one. It leaves when they are gone, for what removes one might
   * take it for that. If the page has ended before they were taken back, that is done after the next start.
   */
  readonly inPlaceOf?: readonly string[]
}

/** What may change while a parcel is on its way. */
export type Progress<Content> = Partial<Pick<Parcel<Content>, 'content' | 'files'>>

/**
 * Brings a parcel to the service. `keep` notes down what is done and must not be done again; if it gives undefined, the
 * member has thrown the parcel away, and nobody needs to go on. `thrownAway` says the same within a longer step.
 */
export type Courier<Content, Outcome> = (
  parcel: Parcel<Content>,
  keep: (progress: Progress<Content>) => Promise<Parcel<Content> | undefined>,
  thrownAway?: AbortSignal,
) => Promise<Outcome | undefined>

/**
 * Removes from the service what its member has taken back, and gives what that was. `made`: what the service has
 * answered. Without it, the answer was lost, and there may be nothing: it looks, and never sends the thing again.
 */
export type Recall<Content, Outcome> = (
  parcel: Parcel<Content>,
  made: Outcome | undefined,
) => Promise<Outcome | undefined>

/** Where the member finds what was refused, to change it, send it again or drop it. */
export interface Refused {
  /** Absent where there is nothing to find. */
  readonly location?: string
  /** The parcel waits there, marked as refused. Otherwise a form there holds its words now, and the outbox drops it. */
  readonly stays?: boolean
  /** Told instead of "Not sent". */
  readonly text?: Texts<string>
}

/** What becomes of a parcel, for the session of the member who sent it. Another account hears nothing. */
export interface ParcelEnd<Content, Outcome> {
  /** Called at once, before the parcel leaves the outbox. `asked`: the moment before the request left that was answered so. */
  arrived?(parcel: Parcel<Content>, outcome: Outcome, asked: number): void
  /** The member had taken the parcel back when the service may have had it already. `removed`: what it had. */
  recalled?(parcel: Parcel<Content>, removed: Outcome | undefined): void
  /** Gives the place where the refused parcel stands. Undefined: the member looks at it already. */
  refused(parcel: Parcel<Content>): Refused | undefined | Promise<Refused>
}

/** One kind of thing that members send: all that the outbox need not know. */
export interface ParcelKind<Content = unknown, Outcome = unknown> {
  /** Stored with each parcel. */
  readonly name: string
  /** A number of parcels of this kind in words, as in "3 comments". */
  readonly counted: Texts<(count: number) => string>
  readonly read: (json: Json) => Content
  readonly write: (content: Content) => JsonObject
  /**
   * What must stay in order: a conversation, a case, a setting. There, nothing overtakes another one. Absent: they leave
   * in the order of the taps as well, but none waits for one that the service fails at.
   */
  readonly lineOf?: (content: Content) => string
  /** For the account with this id, whoever uses the phone meanwhile. */
  readonly courier: (userId: string) => Provider<Courier<Content, Outcome>>
  /** For things that the service gives ids of its own, so that a lost one is found by its words. */
  readonly idOf?: (outcome: Outcome) => string
  /** Absent where nothing can be taken back once the service may have it. */
  readonly recall?: (userId: string) => Provider<Recall<Content, Outcome>>
  readonly end: Provider<ParcelEnd<Content, Outcome>>
  /** In milliseconds: a parcel that has not left by then is not sent any more, but stands there as refused. */
  readonly freshFor?: number
  /** What costs something leaves after a restart only when the member sends it again, while it is fresh. */
  readonly isAskedFor?: boolean
  /** Until it has arrived, it shows nowhere: whoever reads that it is delayed can take it back there. */
  readonly isUnseen?: boolean
  /** What the member is told once the parcel has arrived. Most things show that by themselves. */
  readonly arrivedText?: Texts<string>
}

export interface Delivery {
  readonly parcel: Parcel
  readonly outcome: unknown
  readonly asked: number
}

export type Recalled = Pick<Delivery, 'parcel' | 'outcome'>
