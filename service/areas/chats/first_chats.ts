/*
 * Makes the conversations the host starts with, out of ready lines and a few dice throws.
 * firstChats settles who talks, how much and how long ago; talk then makes the messages, or takes
 * them from the map the module keeps by peer. That map outlives a single call, so each
 * conversation gets its own copy of the list. Who has read how far is worked out afresh each time,
 * from the ids in that copy.
 */
import type { Beginning } from '../../area'
import { idEpoch, languageOf } from '../../kit/first_content'
import { datedId } from '../../kit/random'
import type { Conversation, Message } from './chats'

const minute = 60_000
const day = 24 * 60 * minute

/**
 * talk goes round these lists, so a long conversation repeats them. The letters ID in a line are
 * replaced with the host's id.
 */
const lines = {
  ru: [
    'Привет! Ты уже дома?',
    'Почти. Ещё две остановки',
    'Купи хлеб, если не поздно',
    'Поздно 😅',
    'Посмотри: https://tavo.test/u/ID',
    'Ого',
    'В субботу едем? Обещают солнце, но зонты всё равно возьмём',
    'Едем!',
    '🔥🔥🔥',
    'А если выйти в шесть? Как раз успеем на мост к рассвету. Народу не будет, свет будет мягкий, а кофе можно взять с собой в термосе. Что скажешь?',
    'Скажу, что в шесть я сплю',
    'Тогда в семь',
    'Договорились',
    'Расписание вот: www.example.com/trains (там внизу)',
    '❤️',
    'Спасибо за вечер',
  ],
  en: [
    'Are you on the train already?',
    'Just sat down. Window seat!',
    'Lucky',
    'Did you see this? https://example.com/northern-lights',
    'Wow, is that tonight?',
    'Tonight, if the clouds let us',
    '🤞',
    'I keep thinking about that café by the harbour. The one with the crooked door and the old man who sang while he made the coffee. Shall we go back in spring?',
    'Yes. And this time we stay for the second song',
    'Deal',
    '😂😂',
    'Call you later?',
    'After eight is good',
    'Good night',
  ],
}

const talks = new Map<string, readonly Message[]>()

/** Kept for further worlds: each journey begins with a new one, and ten thousand messages take their time. */
function talk(
  peerId: string,
  hostId: string,
  language: 'ru' | 'en',
  count: number,
  age: number,
  unread: number,
) {
  // Looked up by the peer's id alone: the other arguments, and the present time, count only when
  // the messages of this peer are first made.
  const known = talks.get(peerId)
  if (known) return known
  const words = lines[language]
  const begin = Date.now() - age - count * minute
  let made = 0
  // The peer's id with its last six characters replaced by a hex count: 000001 first, 002710 for
  // the ten-thousandth.
  const ids = { uuid: () => peerId.slice(0, -6) + (++made).toString(16).padStart(6, '0') }
  // The last unread messages are made the peer's, whatever the turns say: with 58 messages and 3
  // unread these are 55, 56 and 57. So the host's unread count does not cover words of his own.
  const messages = Array.from({ length: count }, (_, i): Message => {
    // Id and time go forward together, a minute a message, but from different starting points: the
    // id from idEpoch, the time from now. In both, the last message lies age and one minute back.
    const id = datedId(idEpoch - age - (count - i) * minute, ids)
    // Milliseconds times 1000: messages keep their times in microseconds.
    const at = (begin + i * minute) * 1000
    const text = words[i % words.length]!.replace('ID', hostId)
    // The two write in turns, and now and then the other one twice in a row.
    const isTheirs = i % 5 === 3 || i % 2 === 0 || i >= count - unread
    return {
      id,
      senderId: isTheirs ? peerId : hostId,
      clientMessageId: id,
      createdAt: at,
      updatedAt: at,
      text,
    }
  })
  talks.set(peerId, messages)
  return messages
}

/** The host's talks: of every length, and in both languages. */
export function firstChats({ host, friends, chance }: Beginning): Conversation[] {
  // A row with no username finds no friend: its peer gets a random id and speaks Russian.
  const lengths: [username: string | undefined, count: number, unread: number][] = [
    ['vera.sokolova', 58, 3],
    ['tom.hale', 24, 1],
    ['sofia.marques', 10_000, 0],
    ['eva.chernova', 400, 24],
    ['nino', 8, 0],
    ['alexandra.konstantinopolskaya', 50, 0],
    [undefined, 12, 0],
    ['mark.livadin', 1, 0],
    ...friends
      .slice(20, 42)
      .map((each): [string, number, number] => [each.username, 2 + chance.below(30), 0]),
  ]
  return lengths.map(([username, count, unread], place) => {
    const peer = friends.find(each => each.username === username)
    const peerId = peer?.id ?? chance.uuid()
    // Grows with the square of the place, so the list begins with fresh talks and thins out: 4
    // minutes for the first, about 4.9 hours for the second, a little over 5 days for the sixth.
    const age = 4 * minute + place ** 2 * 0.2 * day
    // The copy keeps messages added here out of the list in talks. It is shallow: the message
    // objects themselves are shared.
    const messages = [...talk(peerId, host.id, peer ? languageOf(peer) : 'ru', count, age, unread)]
    // Takes how many messages at the end stay unread. Where the talk is too short the key is left
    // out: one message with two unread asks for at(-3), which is not there.
    const readUpTo = (last: number) => {
      const lastReadId = messages.at(-1 - last)?.id
      return lastReadId === undefined ? {} : { lastReadId }
    }
    const readers = new Map([
      [host.id, { unreadCount: unread, unreadRevision: unread, ...readUpTo(unread) }],
      [peerId, { unreadCount: 0, unreadRevision: 0, ...readUpTo(place % 3 === 1 ? 2 : 0) }],
    ])
    return { id: chance.uuid(), messages, readers }
  })
}
