import type { Json } from '@/core/json'

const pattern = /^[\p{Alphabetic}\p{Nd}_]+$/u

/** The hashtag that somebody means by what they type, without its "#". `longest`: in code points. */
export function hashtagFromInput(text: string, longest: number): string | undefined {
  const tag = text.trim().replace(/^#/, '').trim().normalize('NFC')
  return pattern.test(tag) && [...tag].length <= longest ? tag : undefined
}

export interface HashtagSuggestion {
  readonly tag: string
  readonly postsCount: number
}

export const readHashtagSuggestion = (json: Json): HashtagSuggestion => ({
  tag: json.text('tag'),
  postsCount: json.value('postsCount', 'one post or more', count =>
    Number.isSafeInteger(count) && (count as number) > 0 ? (count as number) : undefined,
  ),
})
