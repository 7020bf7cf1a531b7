/*
 * Composes the words for the streams made at the beginning, in the language of the host. The
 * result goes to `Canvases.write`, which keeps the order, so the remark lies above the caption.
 */
import { languageOf } from '../../kit/first_content'
import { Chance } from '../../kit/random'
import type { Member } from '../people/members'
import type { Words } from './canvases'

const captions = {
  en: ['Ask me anything 👇', 'Live until midnight', 'First time here? Say hello!'],
  ru: ['Спрашивайте в чате 👇', 'В эфире до полуночи', 'Вы здесь впервые? Поздоровайтесь!'],
}
const notes = { en: ['my place ✨', 'no filter'], ru: ['у меня дома ✨', 'без фильтров'] }

const look = { kind: 'TEXT', rotation: 0, background: false, color: '#FFFFFF' } as const

/** Words over the picture of a host who is always on air: what the stream is about, and a little remark. */
export function firstWords(streamId: string, host: Member): readonly Words[] {
  // Seeded with the id of the stream: the same stream gets the same words again, and no draws are
  // taken from the `chance` that makes the streams.
  const chance = new Chance(streamId)
  const language = languageOf(host)
  const caption = { ...look, text: chance.pick(captions[language]), background: true, fontSize: 0.05 }
  const note = { ...look, text: chance.pick(notes[language]), color: '#D1AA6D', fontSize: 0.06 }
  // Each host has the caption, about half also the remark, tilted by 0.16 radians, some 9 degrees.
  return [
    { ...caption, x: 0.5, y: 0.62, width: 0.62 },
    ...(chance.happens(0.5) ? [{ ...note, x: 0.9, y: 0.3, width: 0.4, rotation: 0.16 }] : []),
  ]
}
