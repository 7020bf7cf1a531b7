import { isMissing } from '@/core/network/api_exception'
import { Controller } from '@/platform/container/container'
import type { UserSummary } from '../domain/user_summary'

/** A comment that another one answers. */
interface Answered {
  readonly id: string
  readonly author: UserSummary
}

export interface Draft<Comment extends Answered = Answered> {
  readonly text: string
  readonly replyTo?: Comment | undefined
}

/** What the member is writing under a post or a story. */
export class CommentDraft<Comment extends Answered = Answered> extends Controller<
  Draft<Comment> & { readonly isSending: boolean }
> {
  constructor(
    private readonly submit: (draft: Draft<Comment>) => Promise<void>,
    found: Draft<Comment> = { text: '' },
  ) {
    super({ ...found, isSending: false })
  }

  write(text: string) {
    this.state = { ...this.state, text }
  }

  /** Nobody: it stands for itself. */
  answer(replyTo: Comment | undefined) {
    this.state = { ...this.state, replyTo }
  }

  /** One after the other. What fails comes back, above what was typed since. */
  async send() {
    const { replyTo, isSending } = this.state
    const text = this.state.text.trim()
    if (isSending || text === '') return
    // At once: whatever is typed from now on belongs to the next comment.
    this.state = { text: '', isSending: true }
    try {
      await this.submit({ text, replyTo })
    } catch (error) {
      const since = this.state
      this.state = {
        ...since,
        text: since.text ? `${text}\n${since.text}` : text,
        // What it answered may be gone: then the words stand for themselves.
        replyTo: since.replyTo ?? (isMissing(error) ? undefined : replyTo),
      }
      throw error
    } finally {
      this.state = { ...this.state, isSending: false }
    }
  }
}
