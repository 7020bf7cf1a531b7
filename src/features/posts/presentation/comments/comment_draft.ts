import { Controller, controllerFamily } from '@/platform/container/container'
import type { Comment } from '../../domain/comment'
import { commentActionsProvider, type Draft } from './comment_actions'

/** What the member is writing under a post or a story. */
export class CommentDraft extends Controller<Draft & { readonly isSending: boolean }> {
  constructor(
    private readonly submit: (draft: Draft) => Promise<void>,
    found: Draft = { text: '' },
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
        replyTo: since.replyTo ?? replyTo,
      }
      throw error
    } finally {
      this.state = { ...this.state, isSending: false }
    }
  }
}

export const commentDraftProvider = controllerFamily('commentDraft', (ref, postId: string) => {
  const actions = ref.watch(commentActionsProvider.controller)
  return new CommentDraft(draft => actions.add(postId, draft), actions.unsent(postId))
})
