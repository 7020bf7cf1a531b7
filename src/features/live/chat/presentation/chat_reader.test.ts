/*
 * Drives ChatReader with a scripted voice and a chat kept in a plain array, and checks what was
 * heard and in what order. The helpers from open() change the chat or end the line being spoken,
 * then wait a timer turn so that the reader's pending promises can run on before anything is
 * expected. Four tests each follow one story, and a property test sends random acts through the
 * same helpers.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { ScriptedVoice } from '@/platform/sound/scripted_voice'
import { wait } from '@/platform/time/timers'
import type { LiveChatMessage } from '../../domain/stream_details'
import { ChatReader } from './chat_reader'

/**
 * The id doubles as the text, and the author's id as the display name, so a heard 'anna: 1' tells
 * both who spoke and which line it was.
 */
const said = (id: string, author: string): LiveChatMessage => ({
  id,
  streamId: 's',
  author: { id: author, displayName: author, isVerified: false, hasTavoPlus: false },
  text: id,
  createdAt: new Date(0),
})

function open() {
  const voice = new ScriptedVoice()
  const wanted = new Set(['anna', 'ilya'])
  // The reader asks mayRead only within hear and heed, so a test that changes this set has to call
  // heed itself.
  const reader = new ChatReader({ voice, language: () => 'en-US', mayRead: id => wanted.has(id) })
  let chat: LiveChatMessage[] = [said('before', 'anna')]
  const settled = () => wait(0)
  const hear = (next: LiveChatMessage[]) => {
    chat = next
    reader.hear(chat)
    return settled()
  }
  const say = (...lines: LiveChatMessage[]) => hear([...chat, ...lines])
  const finish = () => {
    voice.finish()
    return settled()
  }
  // The first list only sets what is known: nothing in it counts as new, so 'before' is never
  // read.
  reader.hear(chat)
  return { voice, wanted, reader, say, hear, finish, chat: () => chat }
}

test('reads what is said from now on, one after another, and of a crowd the last three', async () => {
  const { voice, say, finish } = open()
  await say(said('1', 'anna'))
  expect(voice.heard).toEqual(['anna: 1'])
  await say(said('2', 'ilya'), said('3', 'oleg'), said('4', 'anna'), said('5', 'anna'), said('6', 'anna'))
  for (let i = 0; i < 4; i++) await finish()
  expect(voice.heard).toEqual(['anna: 1', 'anna: 4', 'anna: 5', 'anna: 6'])
})

test('whoever is not wanted any more is silent in the middle of a word', async () => {
  const { voice, wanted, reader, say, finish } = open()
  await say(said('1', 'anna'), said('2', 'anna'), said('3', 'ilya'))
  wanted.delete('anna')
  reader.heed()
  await finish()
  expect(voice.heard).toEqual(['anna: 1', 'hush', 'ilya: 3'])
})

test('what was deleted is not read, and nothing is when nobody listens', async () => {
  const { voice, reader, say, hear, finish, chat } = open()
  await say(said('1', 'anna'), said('2', 'anna'), said('3', 'anna'))
  await hear(chat().filter(({ id }) => id !== '2'))
  await finish()
  reader.dispose()
  await finish()
  expect(voice.heard).toEqual(['anna: 1', 'anna: 3', 'hush'])
})

test('a phone without a voice says so, until it has one', async () => {
  const { voice, reader, say } = open()
  voice.isThere = false
  await say(said('1', 'anna'))
  expect([reader.state, voice.heard]).toEqual(['noVoice', []])
  voice.isThere = true
  await say(said('2', 'anna'))
  expect([reader.state, voice.heard]).toEqual(['on', ['anna: 2']])
})

test('whatever happens in a chat, nothing is read twice, out of turn, or against a wish', async () => {
  const person = fc.constantFrom('anna', 'ilya')
  // A delete counts back from the newest line: 0 takes the last one, and an index beyond the start
  // takes the oldest.
  const act = fc.oneof(
    fc.record({ kind: fc.constant('say'), person }),
    fc.record({ kind: fc.constant('delete'), index: fc.nat(5) }),
    fc.record({ kind: fc.constant('want'), person }),
    fc.record({ kind: fc.constant('spare'), person }),
    fc.record({ kind: fc.constant('finish') }),
  )
  await fc.assert(
    fc.asyncProperty(fc.array(act, { maxLength: 30 }), async acts => {
      const { voice, wanted, reader, say, hear, finish, chat } = open()
      for (const [i, each] of acts.entries()) {
        // With at most 30 acts the ids run from 100 to 129, so sorting them as strings below gives
        // the order in which they were said.
        if ('person' in each && each.kind === 'say') await say(said(String(100 + i), each.person))
        else if ('index' in each) await hear(chat().toSpliced(-1 - each.index, 1))
        else if ('person' in each) {
          if (each.kind === 'want') wanted.add(each.person)
          else wanted.delete(each.person)
          reader.heed()
        } else await finish()
        const [author, id] = voice.now?.split(': ') ?? []
        if (author !== undefined)
          expect([wanted.has(author), chat().some(line => line.id === id)]).toEqual([true, true])
      }
      const read = voice.heard.filter(each => each !== 'hush').map(each => each.split(': ')[1]!)
      expect(read).toEqual([...new Set(read)].sort())
    }),
  )
})
