import { ApiException } from '@/core/network/api_exception'
import { FilmProblem } from '@/platform/films/film_problem'

/** Why something could not be done to a film. If the code for that could not be loaded, it is the line: no film's fault. */
export const filmFailure = (error: unknown) =>
  error instanceof FilmProblem && error.kind === 'notLoaded' ? ApiException.ofFailure(error) : error
