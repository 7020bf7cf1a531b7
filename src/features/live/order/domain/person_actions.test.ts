/*
 * Pins which actions are offered about a person, and in which order, by comparing them as one
 * string of words. The facts build on each other: a moderator knows more than a viewer, and a host
 * more than a moderator; each case then changes what it is about. A line is chosen in every case.
 */
import { expect, test } from 'vitest'
import { actionsOn, type PersonFacts } from './person_actions'

/**
 * The optional facts are left out. Undefined equals neither true nor false, so no action that
 * depends on them is offered.
 */
const viewer: PersonFacts = {
  isMe: false,
  isHost: false,
  areHost: false,
  isKeeper: false,
  mayWrite: true,
}
const moderator = { ...viewer, isKeeper: true, isModerator: false, isMuted: false, ban: 'none' } as const
const host = { ...moderator, isHost: true, isVoiced: false, standing: 'none' } as const

// The place of `closeStreams` depends on the ban: without one it follows `mute` or `unmute`, and
// after a removal from this stream it follows `letBack`. Somebody already shut out by the host can
// only be let back.
test.each<[string, PersonFacts, expected: string]>([
  ['a viewer', viewer, 'mention profile reportLine'],
  ['a muted viewer', { ...viewer, mayWrite: false }, 'profile reportLine'],
  ['a moderator', moderator, 'mention profile warn mute ban deleteLine reportLine'],
  ['a moderator about the host', { ...moderator, areHost: true }, 'mention profile deleteLine reportLine'],
  ['one about another', { ...moderator, isModerator: true }, 'mention profile deleteLine reportLine'],
  ['one about themself', { ...moderator, isModerator: true, isMe: true }, 'profile deleteLine'],
  [
    'a moderator who does not know the others yet',
    { ...viewer, isKeeper: true },
    'mention profile deleteLine reportLine',
  ],
  [
    'a moderator whom the host has overruled',
    { ...moderator, ban: 'host' },
    'mention profile deleteLine reportLine',
  ],
  ['the host', host, 'mention profile invite voice appoint warn mute closeStreams deleteLine reportLine'],
  [
    'the host about somebody invited and muted, whom they hear',
    { ...host, standing: 'invited', isMuted: true, isVoiced: true },
    'mention profile uninvite unvoice appoint warn unmute closeStreams deleteLine reportLine',
  ],
  [
    'the host about somebody whom a moderator has removed',
    { ...host, ban: 'stream' },
    'mention profile invite voice appoint letBack closeStreams deleteLine reportLine',
  ],
  [
    'the host about somebody whom they have shut out',
    { ...host, ban: 'host' },
    'mention profile invite voice appoint letBack deleteLine reportLine',
  ],
  [
    'the host about a moderator on stage',
    { ...host, standing: 'onAir', isModerator: true },
    'mention profile takeOff voice dismiss deleteLine reportLine',
  ],
])('%s finds beside a line', (_, facts, expected) => {
  expect(actionsOn(facts, true).join(' ')).toBe(expected)
})
