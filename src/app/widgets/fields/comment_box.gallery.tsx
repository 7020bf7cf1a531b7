/*
 * Shows `CommentBox` in fixed states: callbacks do nothing and values never change, so each sample
 * keeps the text it was given.
 */
import type { Gallery } from '@/gallery/gallery'
import { people } from '@/gallery/samples'
import { CommentBox } from './comment_box'

const nothing = () => {}

const box = (replyTo?: string) => (
  <CommentBox
    value=""
    onChanged={nothing}
    maxLength={500}
    replyTo={replyTo}
    onCancelReply={nothing}
    onSend={nothing}
    ref={null}
  />
)

/**
 * In the last sample, 11 letters exceed the limit of 10: "11/10" appears and sending is disabled,
 * despite `onSend`.
 */
export default {
  empty: box(),
  'for a reply': box(people.long.displayName),
  'of a story': (
    <CommentBox value="What a view" onChanged={nothing} maxLength={300} counts onSend={nothing} ref={null} />
  ),
  'with words that came back beside others': (
    <CommentBox value="What a view" onChanged={nothing} maxLength={10} onSend={nothing} ref={null} />
  ),
} satisfies Gallery
