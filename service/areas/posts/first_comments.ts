/*
 * Fills the first posts with hearts and threads, changing the posts in place. It gives likes to
 * the comments already there and hangs a few replies under some, then takes the most liked video
 * by a friend and replaces its comments with 3000 new ones, the third of which gets 800 replies.
 */
import type { Beginning } from '../../area'
import { idEpoch } from '../../kit/first_content'
import { Chance, datedId } from '../../kit/random'
import type { Comment } from './comment'
import type { Post } from './posts'

const answers = [
  'Да!',
  'Thank you 🙏',
  '😂',
  'Agreed',
  'Напишу в личку',
  'Same here',
  'Точно',
  'Next weekend?',
]

/** Gives the comments hearts and replies. One video has thousands, and one of them a very long thread. */
export function firstConversations(
  posts: readonly Post[],
  hasVideo: (post: Post) => boolean,
  { people, friends, crowd }: Beginning,
) {
  const chance = new Chance('conversations')
  const minute = 60_000
  const writers = [...friends, ...people.filter(each => each.commentHighlight)]
  const likers = () => {
    const first = chance.below(crowd.length - 400)
    // The sixth power keeps most sets small: 0.5 gives 6 hearts, 0.9 gives 212. The slice stays
    // under 400, so it fits behind whatever start was drawn.
    return new Set(crowd.slice(first, first + Math.floor(chance.next() ** 6 * 400)))
  }
  // The first twelve hex digits of the id are its time. Each reply is dated one millisecond
  // further, so it sorts after the comment and in its place, while createdAt moves by minutes and
  // stops at now.
  const reply = ({ id, createdAt }: Comment, place: number): Comment => ({
    id: datedId(Number.parseInt(id.slice(0, 8) + id.slice(9, 13), 16) + place + 1, chance),
    authorId: chance.pick(writers).id,
    text: chance.pick(answers),
    createdAt: Math.min(Date.now(), createdAt + (place + 1) * minute),
    parentId: id,
    likes: new Set(),
  })
  const replies = (comment: Comment, count: number) =>
    Array.from({ length: count }, (_, place) => reply(comment, place))

  for (const post of posts) {
    for (const each of post.comments) each.likes = likers()
    post.comments.push(
      ...post.comments.flatMap(each => replies(each, chance.happens(0.2) ? 1 + chance.below(4) : 0)),
    )
  }

  const videos = posts.filter(post => hasVideo(post) && friends.some(({ id }) => id === post.authorId))
  // With no start value, reduce throws on an empty list, so at least one friend must have a post
  // with video.
  const busiest = videos.reduce((one, other) => (other.likes.size > one.likes.size ? other : one))
  const words = posts.flatMap(({ comments }) => comments.map(({ text }) => text))
  const crowded = Array.from({ length: 3000 }, (_, place) => ({
    id: datedId(idEpoch - place * minute, chance),
    authorId: chance.pick(writers).id,
    text: chance.pick(words),
    createdAt: Date.now() - place * minute,
    likes: likers(),
  }))
  busiest.comments = [...crowded, ...replies(crowded[2]!, 800)]
}
