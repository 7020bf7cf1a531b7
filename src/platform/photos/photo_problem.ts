/** The code of a problem: what works on photos has files of its own, of which one could not be had. */
export const notLoaded = 'NOT_LOADED'

export class PhotoUnreadable extends Error {
  override readonly name = 'PhotoUnreadable'

  /** `code`: what the browser calls the problem. */
  constructor(readonly code: string) {
    super(`The photo could not be read: ${code}`)
  }
}
