/*
 * Lists sample states of a post card for the gallery: a photo, several media with a long caption,
 * a video, a picture that fails to load, and the skeleton. The variants share one base post and
 * replace single fields of it, so a sample names just what sets it apart.
 */
import type { ImageAttachment } from '@/features/media/domain/visual_media'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import type { Post } from '../domain/post'
import { PostCardView } from './post_card'
import { PostSkeleton } from './post_skeleton'

const { mira, ilya, long } = people

/**
 * The name serves both as id and as file name. The blurhash is the same for every photo, whatever
 * it shows.
 */
const photo = (name: string, width: number, height: number): ImageAttachment => ({
  kind: 'image',
  id: name,
  url: `/service/content/photos/${name}.webp`,
  width,
  height,
  blurhash: 'UCKJ_8RP01Mx~3Rj-=V[0ft7nibH-Tj[Nd%M',
})

/**
 * Months count from 0 in `Date`, so the 4 in `createdAt` is May.
 */
const post: Post = {
  id: '1',
  author: mira,
  media: [photo('misty_mountains', 1080, 1350)],
  caption: 'Up before the fog',
  tags: [],
  hashtags: [],
  likesCount: 214,
  commentsCount: 12,
  sharesCount: 3,
  savesCount: 0,
  liked: true,
  createdAt: new Date(2026, 4, 9, 7, 12),
  isOwn: false,
  viewsCount: 8120,
}

/**
 * The merge is shallow: a sample's `media` replaces the whole list. The like does nothing, so a
 * tap leaves the sample as it is.
 */
const show = (one: Partial<Post>, height = 640) => (
  <Phone height={height}>
    <PostCardView post={{ ...post, ...one }} toggleLike={async () => {}} />
  </Phone>
)

export default {
  'a photo': show({}),
  'several, and much to say': show({
    author: ilya,
    media: [photo('coffee', 1080, 1080), photo('evening_sea', 1080, 1350)],
    caption:
      'Утро, за которым я ехал четыре часа: ни одного человека, только туман, кофе из термоса и очень недовольная ворона. Обратно поеду через перевал.',
    hashtags: ['горы', 'утро', 'длинный_хештег'],
    liked: false,
    commentsCount: 1,
  }),
  'a video': show(
    {
      author: long,
      media: [
        {
          ...photo('evening_sea', 1920, 1080),
          kind: 'video',
          thumbnailUrl: '/service/content/photos/evening_sea.webp',
          durationMs: 9000,
        },
      ],
      viewsCount: 1,
      sharesCount: 0,
    },
    480,
  ),
  'a picture that does not come': show({ media: [photo('gone', 1080, 566)], commentsCount: 0 }, 420),
  'on its way': <PostSkeleton />,
} satisfies Gallery
