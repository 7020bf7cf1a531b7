import { SingleWrite } from '@/core/network/single_write'
import type { Publication } from '@/features/media/data/publication'
import { type StoryWords, sameWords } from '../domain/story_words'

export interface StoryPublisher {
  publish(mediaId: string, words: StoryWords, key: string): Promise<void>
  /** Deletes the member's stories that show this. There may be none. */
  takeBack(mediaId: string): Promise<void>
}

/**
 * One story, however often it is sent. What has been changed since an attempt without an answer makes a new one, once
 * the earlier story is gone for certain.
 */
export class StoryPublication implements Publication<StoryWords> {
  /** Also its picture can always be another. */
  readonly hasBegun = false
  readonly #write = new SingleWrite(({ mediaId, words }: { mediaId: string; words: StoryWords }, key) =>
    this.publisher.publish(mediaId, words, key),
  )

  constructor(private readonly publisher: StoryPublisher) {}

  async send([mediaId]: readonly string[], words: StoryWords) {
    const earlier = this.#write.sent
    if (earlier && !(earlier.mediaId === mediaId && sameWords(earlier.words, words))) {
      await this.publisher.takeBack(earlier.mediaId)
      this.#write.forget()
    }
    await this.#write.send({ mediaId: mediaId!, words })
  }
}
