/** What uploaded photos and videos become: a post, or a story. There is one, however often it is sent. */
export interface Publication<Words> {
  /** They cannot change any more: they have been published, or may have been. */
  readonly hasBegun: boolean
  send(mediaIds: readonly string[], words: Words): Promise<void>
}
