/*
 * Checks that a new comment and a new highlight never stand twice in their shown lists. The
 * scripted network stores each as soon as the write arrives but holds back the answer. The lists
 * are refreshed in that gap, so they already contain what the app still counts as unanswered. Only
 * then do the answers come.
 */
import { expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { ownOutboxProvider } from '@/core/outbox/own_outbox'
import { sendingProvider } from '@/core/outbox/sending'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import type { Story } from '../../domain/story'
import { highlightActionsProvider, shownHighlightsProvider } from '../highlights/highlight_actions'
import { highlightsProvider } from '../highlights/highlights'
import { storyCommentsProvider } from './story_talk'
import { shownStoryCommentsProvider, storyCommentParcels } from './story_words'

const anna = { id: 'anna', displayName: 'Anna', isVerified: false, hasTavoPlus: false }
const picture = { kind: 'IMAGE', id: 'm', url: 'https://media.test/m', width: 3, height: 4 }
const highlight = { id: 'h', title: 'Sea', cover: { ...picture, expiresAt: '2030-01-01T00:00:00.000Z' } }

test('what the lists know before the answer to it has come stands there once', async () => {
  collectReports()
  // Resolvers of the held writes, called near the end of the test.
  const answers: ((reply: Reply) => void)[] = []
  const comments: object[] = []
  const highlights: object[] = []
  const network = new ScriptedNetwork(({ method, url, body }) => {
    if (url.endsWith('/users/me')) return { body: { permissions: [], ...anna } }
    const isComment = url.endsWith('/comments')
    if (method === 'GET') return { body: isComment ? { items: comments, nextCursor: null } : highlights }
    // Stored before the answer is given, which is what lets a refresh find it early. Whatever the
    // request body carried comes back in the list.
    if (isComment) comments.push({ ...(body as object), author: anna })
    else highlights.push(highlight)
    return new Promise(answer => answers.push(answer))
  })
  const { scope, session } = startPhone(
    await secretsOf('anna'),
    override(fetchProvider, () => network.fetch),
  )
  await vi.waitFor(() => expect(session.state.phase).toBe('signedIn'))
  scope.subscribe(sendingProvider, () => {})
  // Gathers every length that either list reports, so a double that shows only for a moment is
  // caught even if it is gone at the end.
  const counts = new Set<number | undefined>()
  scope.listen(shownStoryCommentsProvider('1'), ({ value }) => counts.add(value?.items.length))
  scope.listen(shownHighlightsProvider('anna'), ({ value }) => counts.add(value?.length))

  const outbox = scope.read(ownOutboxProvider)
  const words = { storyId: '1', authorId: 'anna', text: 'What a view' }
  await outbox.add(storyCommentParcels, words)
  await scope.read(highlightActionsProvider).create('Sea', { id: '1' } as Story)
  // Both writes must have reached the network before the refreshes, or these would find nothing
  // new.
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  await scope.read(storyCommentsProvider('1').controller).refresh()
  await scope.read(highlightsProvider('anna').controller).refresh()
  for (const answer of answers) answer({ body: highlight })
  // An empty outbox tells that the answers have been dealt with.
  await vi.waitFor(() => expect(outbox.state).toEqual([]))
  // The filter drops undefined and 0, the lengths before anything is there. Lengths of undefined,
  // 0 and 1 leave [1] and pass; a passing 2 would leave [1, 2] and fail.
  expect([...counts].filter(Boolean)).toEqual([1])
})
