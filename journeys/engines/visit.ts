import type { Service } from '../../service/service'
import type { Controls } from '../tavo'
import type { EnginePage } from './engine_page'
import type { Hand } from './hand'

/** What a step of the smoke journey has at hand. Each step begins on the tab "Home", and leaves the app there. */
export interface Visit {
  readonly hand: Hand
  readonly page: EnginePage
  readonly service: Service
  readonly controls: Controls
}
