import { hashtagFromInput } from './hashtag'

/** The hashtags of a form, and what is being typed there. */
export interface HashtagDraft {
  readonly hashtags: readonly string[]
  readonly typed: string
  /** Why the last text was not taken: it is none, or there are enough of them. */
  readonly problem?: 'invalid' | 'limit'
}

interface Limits {
  readonly maxHashtags: number
  readonly hashtagMax: number
}

/** One that is there already is taken without a word. */
export function takeHashtag(draft: HashtagDraft, text: string, limits: Limits): HashtagDraft {
  const { hashtags } = draft
  const tag = hashtagFromInput(text, limits.hashtagMax)
  if (tag === undefined) return { ...draft, problem: 'invalid' }
  if (hashtags.includes(tag)) return { hashtags, typed: '' }
  if (hashtags.length >= limits.maxHashtags) return { ...draft, problem: 'limit' }
  return { hashtags: [...hashtags, tag], typed: '' }
}
