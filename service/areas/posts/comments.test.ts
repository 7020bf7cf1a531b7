/*
 * Runs a whole service and follows one thread over HTTP: control routes make the members, the post
 * and 26 comments, then a guest adds two replies, reads the thread in two pages and sees it vanish
 * with its top comment. The steps build on each other, so the counts depend on their order.
 */
import { expect, test } from 'vitest'
import { startService } from '../../service'

test('a thread has one level, and goes with its top comment', async () => {
  const service = await startService()
  const ask = async (method: string, path: string, token?: string, body?: object) => {
    const answer = await fetch(service.address + path, {
      method,
      headers: {
        ...(token && { authorization: `Bearer ${token}` }),
        ...(body && { 'content-type': 'application/json' }),
      },
      ...(body && { body: JSON.stringify(body) }),
    })
    return answer.json()
  }
  const [author, guest] = await Promise.all([1, 2].map(() => ask('POST', '/control/members', undefined, {})))
  const [postId] = await ask('POST', '/control/posts', undefined, {
    authorId: author.id,
    count: 1,
    kind: 'photo',
  })
  const [top] = await ask('POST', '/control/comments', undefined, { postId, count: 1, repliesEach: 25 })
  const write = (replyTo: string) =>
    ask('POST', `/v1/posts/${postId}/comments`, guest.accessToken, { text: 'Hi', replyTo })

  const first = await write(top)
  const second = await write(first.id)
  // 1 top comment, 25 replies and the guest's 2 make 28; without the top one, 27. The second
  // answer was aimed at a reply but still hangs under the top comment.
  expect(second).toMatchObject({
    parentId: top,
    postCommentsCount: 28,
    parentRepliesCount: 27,
    canDelete: true,
  })
  const one = await ask('GET', `/v1/comments/${top}/replies`, guest.accessToken)
  const rest = await ask('GET', `/v1/comments/${top}/replies?cursor=${one.nextCursor}`, guest.accessToken)
  const ids = [...one.items, ...rest.items].map(({ id }) => id)
  expect(ids).toHaveLength(27)
  expect(ids).toEqual(ids.toSorted())
  expect(ids.slice(-2)).toEqual([first.id, second.id])

  // The guest wrote neither the top comment nor the post.
  expect(await ask('DELETE', `/v1/comments/${top}`, guest.accessToken)).toMatchObject({ code: 'forbidden' })
  expect(await ask('DELETE', `/v1/comments/${top}`, author.accessToken)).toEqual({
    postId,
    parentId: null,
    postCommentsCount: 0,
    parentRepliesCount: null,
  })
  // The first answer was a reply in the removed thread, so it is gone as well and cannot be
  // answered.
  expect(await write(first.id)).toMatchObject({ code: 'comment_removed' })
  await service.close()
})
