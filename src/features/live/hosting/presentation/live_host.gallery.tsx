/*
 * Shows samples of the host's chat and of the screen after a broadcast, without a service or a
 * camera. `chat` draws the same lines over a given background, and `ended` feeds `Ended` with a
 * reason laid over a plain ended state. None of these states has a stream id, so they show the
 * messages and buttons and not a summary.
 */
import { CaptureBusy } from '@/core/livekit/capture_coordinator'
import { ApiException } from '@/core/network/api_exception'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import styles from '../../chat/presentation/live_chat.module.css'
import { LiveChatRow } from '../../chat/presentation/live_chat_row'
import type { ShownLiveMessage } from '../../domain/live_line'
import { type LiveHostState, LiveHostTrouble } from '../domain/live_host_state'
import { Ended } from './ended'

const { mira, ilya, long } = people
/**
 * Serves as `end` and as `restart`. It is async because `end` has to return a promise.
 */
const nothing = async () => {}

/**
 * `why` is spread last, so it can replace the defaults: `endProgress: 'failed'` leads to the
 * retry, while an `endedBy` alone leaves `none` and shows its message.
 */
const ended = (why: Partial<LiveHostState>) => (
  <Phone height={420}>
    <div style={{ display: 'flex', height: '100%', color: 'white' }}>
      <Ended
        state={{ phase: 'ended', endProgress: 'none', microphoneOn: true, ...why }}
        end={nothing}
        restart={nothing}
      />
    </div>
  </Phone>
)

/**
 * The base of the other lines, which replace only what they are meant to show.
 */
const line = { id: '1', streamId: 's', author: ilya, text: 'Как же красиво!', createdAt: new Date() }
const lines: ShownLiveMessage[] = [
  line,
  { ...line, id: '2', author: mira, text: 'Thank you, @ilya' },
  { ...line, id: '3', author: { ...mira, commentHighlight: 'moon' }, text: 'For @mira.holm, then' },
  { ...line, id: '4', author: long, text: 'Where is this? I must have walked past it a hundred times.' },
  { ...line, id: '5', text: 'For you, @mira.holm 🎉' },
  { ...line, id: '6', delivery: 'sending' },
  { ...line, id: '7', delivery: 'failed' },
]
/**
 * Takes the background so that the same rows can be compared over dark and bright pictures.
 */
const chat = (background: string) => (
  <Phone height={320}>
    <div className={styles.list} style={{ maxHeight: '100%', background }}>
      <div>
        {lines.map(each => (
          <LiveChatRow
            key={each.id}
            message={each}
            place={each.id === '2' ? 'host' : each.id === '3' ? 'guest' : undefined}
            ownUsername="mira.holm"
            acts={false}
          />
        ))}
      </div>
    </div>
  </Phone>
)

export default {
  'the chat over a dark picture': chat('#111'),
  'over a bright one': chat('#808080'),
  'a camera that is refused': ended({ endedBy: new LiveHostTrouble('noCamera') }),
  'or taken': ended({ endedBy: new CaptureBusy() }),
  'no way in': ended({ endedBy: new LiveHostTrouble('couldNotConnect') }),
  'a lost line': ended({ endedBy: new LiveHostTrouble('connectionLost') }),
  'another phone': ended({ endedBy: new ApiException({ statusCode: 409, code: 'live_elsewhere' }) }),
  'an end that nobody heard of': ended({ endProgress: 'failed' }),
} satisfies Gallery
