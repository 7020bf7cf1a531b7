/*
 * Gives the gallery its samples of making a story: choosing a source, one that waits to be sent,
 * and drafts at several stages. `Draft` holds the caption and the tagged people in its own state,
 * so both can be changed, while editing the picture and sharing do nothing. The draft samples
 * start from `onItsWay` and override what sets each apart.
 */
import { useState } from 'react'
import { ApiException } from '@/core/network/api_exception'
import { packAll } from '@/features/media/data/publishing'
import type { PreparedMedia } from '@/features/media/domain/prepared_media'
import type { ComposerItem } from '@/features/media/presentation/media_composer'
import { WaitingMedia } from '@/features/media/presentation/waiting_media'
import type { UserSummary } from '@/features/people/domain/user_summary'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import { StoryDraft } from './story_draft'
import { StorySources } from './story_sources'

/**
 * Plain white, to show whether words laid over a bright picture can be read.
 */
const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="1080" height="1350"><rect width="100%" height="100%" fill="white"/></svg>`
/**
 * The width and height repeat those written in the SVG and have to change with them.
 */
const media: PreparedMedia = {
  kind: 'image',
  file: { content: new Blob([picture], { type: 'image/svg+xml' }), width: 1080, height: 1350 },
  sha256: '',
}
const onItsWay: ComposerItem = { id: 1, media, progress: 0.4, isUploaded: false, isEditable: true }
const nothing = () => {}
/**
 * The word and its space are 22 characters, so nine of them make 198: just within the 200 that
 * `Draft` allows.
 */
const shared = packAll([media], { caption: 'Достопримечательности '.repeat(9), hashtags: [], tags: [] })
const waiting = { ...shared, id: 'waiting', kind: 'story', line: 'story', sentAt: new Date() }

function Draft({ item, words = '', isPublishing = false }: DraftProps) {
  const [caption, setCaption] = useState(words)
  // Two people are tagged from the start, so their names are part of every draft sample.
  const [tagged, setTagged] = useState<readonly UserSummary[]>([people.mira, people.long])
  return (
    <StoryDraft
      item={item}
      isPublishing={isPublishing}
      captionMax={200}
      maxTags={10}
      {...{ caption, setCaption, tagged, setTagged }}
      edit={nothing}
      share={nothing}
    />
  )
}

interface DraftProps {
  item: ComposerItem
  words?: string
  isPublishing?: boolean
}

/**
 * Each key names a sample. Where one spreads `onItsWay`, its own fields must come after the spread
 * to win: `media: undefined` takes the picture away for a draft that is still being made small.
 */
export default {
  sources: (
    <Phone>
      <StorySources maxVideoMs={61_000} take={nothing} />
    </Phone>
  ),
  'one that waits': (
    <Phone>
      <WaitingMedia
        state={{
          isReady: true,
          items: [],
          isPublishing: false,
          isPublished: false,
          form: 0,
          waiting: [waiting],
        }}
        composer={{ change: async () => {}, clear: async () => {}, takeBack: async () => {} }}
        isEmpty
      />
      <StorySources maxVideoMs={61_000} take={nothing} />
    </Phone>
  ),
  'being made small': (
    <Phone>
      <Draft item={{ ...onItsWay, media: undefined }} />
    </Phone>
  ),
  'long words over a white picture': (
    <Phone>
      <Draft item={onItsWay} words={'Достопримечательности '.repeat(9)} />
    </Phone>
  ),
  'not uploaded': (
    <Phone>
      <Draft item={{ ...onItsWay, error: new ApiException({}) }} />
    </Phone>
  ),
  'being shared': (
    <Phone>
      <Draft item={{ ...onItsWay, isUploaded: true }} isPublishing />
    </Phone>
  ),
} satisfies Gallery
