/** `notLoaded`: what works on films is a file of its own, which could not be had. */
export type FilmProblemKind = 'unreadable' | 'notConverted' | 'noCover' | 'notLoaded'

export class FilmProblem extends Error {
  override readonly name = 'FilmProblem'

  constructor(
    readonly kind: FilmProblemKind,
    readonly code?: string,
  ) {
    super(code === undefined ? kind : `${kind}: ${code}`)
  }
}
