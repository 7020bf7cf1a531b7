/*
 * Keeps a stream lively with remarks, gifts, taps and a changing crowd. Each round of talk goes
 * through the same services as real members do, LiveChat, StreamGifts, Reactions, Streams and
 * Turnout, and then sets the timer for the next one. The rounds end when the stream has ended or
 * the returned function is called.
 */
import { languageOf } from '../../kit/first_content'
import { Chance } from '../../kit/random'
import type { World } from '../../world'
import { gifts } from '../gifts/catalogue'
import type { Member } from '../people/members'
import { LiveChat } from './live_chat'
import { Reactions, reactions } from './reactions'
import { StreamGifts } from './stream_gifts'
import { type Stream, Streams } from './streams'
import { Turnout } from './turnout'

const remarks = {
  en: [
    'Good evening, everybody!',
    'Where is this?',
    'Greetings from the night train 🚆',
    'Louder, please',
    'I could listen to this for hours',
    'Again from the start, I was late',
    '😂😂😂',
    'What do you do when it rains?',
    'This made my day',
    '@{host} you look happy today',
    'Who else should be in bed by now?',
    '👏👏',
  ],
  ru: [
    'Всем добрый вечер!',
    'А где это?',
    'Привет из ночного поезда 🚆',
    'Чуть погромче, пожалуйста',
    'Слушать можно часами',
    'А что было в начале?',
    '😂😂😂',
    'А в дождь что делаете?',
    'Подняли настроение на весь день',
    '@{host}, вы сегодня сияете',
    'Кому ещё давно пора спать?',
    '👏👏',
  ],
}

/** The regulars give what they can afford, with one of so many remarks. */
const affordable = gifts.filter(({ coinPrice }) => coinPrice && coinPrice <= 500)
/**
 * Also the distance between gifts: one can come with the 2nd, 7th and 12th remark, and so on.
 */
const remarksForGift = 5

/**
 * Every few seconds a line and a few taps by those who speak the host's language, and somebody else comes or goes, until
 * the returned function is called.
 */
export function smallTalk(world: World, stream: Stream, people: readonly Member[]): () => void {
  const chance = new Chance(stream.id)
  const host = world.members.get(stream.hostId)
  const language = languageOf(host)
  const regulars = chance.sample(
    people.filter(each => languageOf(each) === language),
    6,
  )
  const streamGifts = world.part(StreamGifts)
  let said = 0
  let next: NodeJS.Timeout
  // The people were chosen at the start and may have left since, so each is looked up again before
  // acting.
  const isThere = ({ id }: Member) => world.members.find(id) !== undefined
  const talk = () => {
    // The stream may have been stopped.
    if (stream.endedAt) return
    const author = chance.pick(regulars)
    const remark = chance.pick(remarks[language]).replace('{host}', host.username ?? '')
    if (isThere(author)) {
      world.part(LiveChat).put(stream, author.id, remark)
      // Remarks are counted only when their author is still there. The count moves on even if the
      // stream is not free for a gift, and that turn is then skipped.
      if (said++ % remarksForGift === 1 && streamGifts.isFree(stream))
        streamGifts.give(stream, chance.pick(affordable).name, author.id)
    }
    const fan = chance.pick(regulars)
    // Picks from the reactions that react takes from anybody, since premium ones would be dropped
    // for members without hasTavoPlus.
    if (isThere(fan)) world.part(Reactions).react(stream, fan.id, chance.pick(reactions), 1 + chance.below(8))
    const change = chance.below(5) - 2
    // The crowd never falls below one: with 1 there and a change of -2, it stays 1.
    stream.crowd = Math.max(1, stream.crowd + change)
    world.part(Streams).count(stream)
    const guest = chance.pick(people)
    if (change > 0 && isThere(guest)) world.part(Turnout).announce(stream, guest.id)
    wait()
  }
  // Called at the end of a round, so rounds never overlap and next holds the one timer that is
  // pending.
  const wait = () => {
    next = setTimeout(talk, 2_000 + chance.below(6_000)).unref()
  }
  wait()
  return () => clearTimeout(next)
}
