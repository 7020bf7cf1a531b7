/*
 * Reads the snapshot of a reported thing into one of six shapes, told apart by `kind`.
 * `readCaseDetails` picks the reader by the case's target type, so the snapshot need not name its
 * own type. Several targets share a shape: posts and stories become publications, highlights and
 * live streams become titles.
 */
import { type Json, present, type Reader } from '@/core/json'
import type { ReportTarget } from '@/features/moderation/domain/report_target'

/** What was reported, as it was then. */
export type ReportedContent =
  | {
      readonly kind: 'profile'
      readonly displayName: string
      readonly username?: string
      readonly bio?: string
    }
  | { readonly kind: 'publication'; readonly caption?: string }
  | { readonly kind: 'comment'; readonly text: string; readonly postCaption?: string }
  | { readonly kind: 'title'; readonly title: string }
  | { readonly kind: 'text'; readonly text: string }
  | {
      readonly kind: 'message'
      readonly message: ConversationLine
      /** The lines before the reported message. */
      readonly context: readonly ConversationLine[]
    }

export interface ConversationLine {
  readonly fromReportedSender: boolean
  /** As the service names the kinds of messages. */
  readonly kind: string
  readonly text?: string
}

const readPublication = (json: Json): ReportedContent =>
  present({ kind: 'publication' as const, caption: json.optional.text('caption') })

const readTitle = (json: Json): ReportedContent => ({ kind: 'title', title: json.text('title') })

function readMessage(json: Json): ReportedContent {
  const message = json.object('message')
  // Required here but optional in the lines: were it missing here as well, undefined would equal
  // undefined and a line without a sender would pass for the reported sender's.
  const senderId = message.text('senderId')
  // Stands inside the function to compare with `senderId`. If that is 'vera', a line from 'nino'
  // gives false and one from 'vera' true.
  const readLine = (line: Json): ConversationLine =>
    present({
      fromReportedSender: line.optional.text('senderId') === senderId,
      kind: line.text('kind'),
      text: line.optional.text('text'),
    })
  return { kind: 'message', message: readLine(message), context: json.list('context', readLine) }
}

/**
 * The Record type demands a reader for each target, so a new ReportTarget does not pass the type
 * check until it has one here.
 */
export const readReportedContent: Readonly<Record<ReportTarget, Reader<ReportedContent>>> = {
  user: json =>
    present({
      kind: 'profile' as const,
      displayName: json.text('displayName'),
      username: json.optional.text('username'),
      bio: json.optional.text('bio'),
    }),
  post: readPublication,
  story: readPublication,
  comment: json =>
    present({
      kind: 'comment' as const,
      text: json.text('text'),
      postCaption: json.optional.text('postCaption'),
    }),
  storyHighlight: readTitle,
  liveStream: readTitle,
  liveChatMessage: json => ({ kind: 'text', text: json.text('text') }),
  message: readMessage,
}
