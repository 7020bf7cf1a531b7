/*
 * Checks that a write belongs to the account that began it. Each case starts one as anna, holds
 * its first attempt open, switches to boris and then loses that attempt. The repeat must still
 * carry anna's token.
 */
import { expect, test, vi } from 'vitest'
import { collectReports, secretsOf, tokensOf } from '@/core/auth/testing'
import { startPhone } from '@/core/testing'
import { override, type Scope } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import type { Story } from '../domain/story'
import { highlightActionsProvider } from './highlight_actions'
import { storyTalkProvider } from './story_talk'

const story = { id: '1', author: { id: 'anna' } } as Story

test.each<[string, (scope: Scope) => Promise<unknown>]>([
  ['a comment', scope => scope.read(storyTalkProvider).add('1', 'c', 'What a view')],
  ['what is kept', scope => scope.read(highlightActionsProvider).setKept(story, 'h', true)],
])(
  '%s ends up with who began it, also when its first attempt is lost after the account has changed',
  async (_, act) => {
    collectReports()
    let lose = (_: Reply) => {}
    const network = new ScriptedNetwork(({ method }) => {
      // Reads are answered at once with an empty list. The first write hangs until lose is called,
      // and its repeat gets an answer.
      if (method === 'GET' || attempts().length > 1) return { body: [] }
      return new Promise(resolve => {
        lose = resolve
      })
    })
    const attempts = () => network.requests.filter(({ method }) => method !== 'GET')
    const { scope, session } = startPhone(
      await secretsOf('boris', 'anna'),
      override(fetchProvider, () => network.fetch),
    )
    await vi.waitFor(() => expect(session.state.phase).toBe('signedIn'))
    const done = act(scope)
    // The switch must come while the first attempt is under way, so the test waits until it has
    // gone out.
    await vi.waitFor(() => expect(attempts()).toHaveLength(1))
    await session.switchAccount('boris')
    lose('lost')
    await done
    const tokens = attempts().map(({ headers }) => headers.get('authorization'))
    // Compares the whole list: a missing repeat or a third attempt fails as well as a wrong token.
    expect(tokens).toEqual(Array(2).fill(`Bearer ${tokensOf('anna').accessToken}`))
  },
)
