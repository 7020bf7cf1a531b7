export interface Comment {
  /** Sorts by the time of writing. */
  id: string
  authorId: string
  text: string
  createdAt: number
  /** Of a reply: the top comment of its thread. */
  parentId?: string
  likes: Set<string>
}

/** Replies go together with their top comment. */
export function without(comments: readonly Comment[], isGone: (comment: Comment) => boolean): Comment[] {
  const gone = new Set(comments.filter(isGone).map(({ id }) => id))
  return comments.filter(({ id, parentId }) => !gone.has(id) && !gone.has(parentId ?? ''))
}
