import type { LiveCaptureRegistration } from '@/core/livekit/capture_coordinator'
import type { OwnMedia } from '@/core/livekit/own_media'
import type { LiveRepository } from '../../data/live_repository'
import type { LiveMedia } from '../../domain/live_media'
import type { HostingRepository } from '../data/hosting_repository'
import type { LiveHostTrouble } from '../domain/live_host_state'
import type { AnnouncedMicrophone } from './announced_microphone'
import type { StreamEnd } from './stream_ends'

export interface HostNeeds {
  readonly service: Pick<LiveRepository, 'details' | 'join'> &
    Pick<HostingRepository, 'start' | 'ready' | 'heartbeat' | 'setMicrophone'>
  /** What the host sends. It outlasts this attempt to be on air, and so does what the viewers know of it. */
  readonly own: OwnMedia
  readonly announced: AnnouncedMicrophone
  /** Tells the service, whatever becomes of the line and of the app. Settles when it has heard. */
  readonly sayEnd: (end: StreamEnd) => Promise<unknown>
  readonly makeMedia: () => Promise<LiveMedia>
  /** `yieldCapture`: a call wants camera and microphone. */
  readonly registerCapture: (yieldCapture: () => Promise<void>) => LiveCaptureRegistration
  /** In milliseconds, as the service says at that moment. */
  readonly heartbeatInterval: () => number
  /** Whether the member may hear others. */
  readonly mayPlay: () => boolean
  /** Has the member asked before something else ends the stream, until the returned function is called. */
  readonly askBeforeEnd: () => () => void
  /** The stream is over, for all. */
  readonly hasEnded: () => void
  /** The service went on with a stream that had lost its host. */
  readonly tellOfReturn: () => void
  /** Tells the host of trouble that the screen doesn't show. */
  readonly tell: (trouble: LiveHostTrouble) => void
}
