import { CommentBox } from '@/features/people/presentation/comment_box'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import type { Comment } from '../../domain/comment'
import { CommentTile } from './comment_tile'

const { mira, ilya, long } = people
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
const comments: Comment[] = [
  comment,
  { ...comment, id: '2', author: { ...mira, commentHighlight: 'gold' }, likesCount: 1500, liked: true },
  { ...comment, id: '3', author: { ...mira, commentHighlight: 'moon' }, parentId: '2', likesCount: 3 },
  { ...comment, id: '4', author: long, text: 'Where is this? I must have walked past it a hundred times.' },
]

const box = (replyTo?: string) => (
  <CommentBox
    value=""
    onChanged={nothing}
    maxLength={500}
    replyTo={replyTo}
    onCancelReply={nothing}
    onSend={nothing}
    ref={null}
  />
)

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
  'comment box': box(),
  'comment box of a story': (
    <CommentBox value="What a view" onChanged={nothing} maxLength={300} counts onSend={nothing} ref={null} />
  ),
  'comment box, for a reply': box(long.displayName),
  'comment box, with words that came back beside others': (
    <CommentBox value="What a view" onChanged={nothing} maxLength={10} onSend={nothing} ref={null} />
  ),
} satisfies Gallery
