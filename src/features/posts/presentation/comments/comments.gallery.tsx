/*
 * Lays out four sample comments in a phone frame, each rendered by the real tile and differing
 * from one base comment in a few fields.
 */
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import type { Comment } from '../../domain/comment'
import { CommentTile } from './comment_tile'

const { mira, ilya, long } = people
/**
 * Replying leads nowhere here, but the tile requires a handler.
 */
const nothing = () => {}

const comment: Comment = {
  id: '1',
  postId: '1',
  author: ilya,
  text: 'Как же красиво!',
  createdAt: new Date(),
  canDelete: false,
  likesCount: 0,
  liked: false,
  repliesCount: 2,
}
/**
 * The ids serve as React keys and must differ. A parentId makes the third a reply, 1500 likes show
 * the shortened count, and the base's 0 likes hide it.
 */
const comments: Comment[] = [
  comment,
  { ...comment, id: '2', author: { ...mira, commentHighlight: 'gold' }, likesCount: 1500, liked: true },
  { ...comment, id: '3', author: { ...mira, commentHighlight: 'moon' }, parentId: '2', likesCount: 3 },
  { ...comment, id: '4', author: long, text: 'Where is this? I must have walked past it a hundred times.' },
]

export default {
  comments: (
    <Phone height={560}>
      <div>
        {comments.map(each => (
          <CommentTile key={each.id} comment={each} onReply={nothing} />
        ))}
      </div>
    </Phone>
  ),
} satisfies Gallery
