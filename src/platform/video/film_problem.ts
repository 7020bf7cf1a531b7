/**
 * Gives a film's failure a kind to branch on and an optional code for detail.
 */
export type FilmProblemKind = 'unreadable' | 'notConverted' | 'noCover'

export class FilmProblem extends Error {
  override readonly name = 'FilmProblem'

  constructor(
    readonly kind: FilmProblemKind,
    readonly code?: string,
  ) {
    super(code === undefined ? kind : `${kind}: ${code}`)
  }
}
