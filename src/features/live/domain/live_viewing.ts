import type { ApiException } from '@/core/network/api_exception'
import type { WatchedMedia } from './live_media'

/** How a stream reaches the member who watches it. */
export type LiveViewing =
  | { readonly phase: 'joining' }
  | { readonly phase: 'watching'; readonly media: WatchedMedia }
  | { readonly phase: 'reconnecting' }
  | {
      readonly phase: 'lost'
      /** The member has left it. */
      readonly stopped: boolean
      /** Why the service refused the stream. */
      readonly error?: ApiException
    }
