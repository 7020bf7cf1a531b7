import type { Beginning } from '../../area'
import { idEpoch, languageOf } from '../../kit/first_content'
import { type Chance, datedId } from '../../kit/random'
import type { Conversation, Message } from './chats'

const minute = 60_000
const day = 24 * 60 * minute

const lines = {
  ru: [
    'Привет! Ты уже дома?',
    'Почти. Ещё две остановки',
    'Купи хлеб, если не поздно',
    'Поздно 😅',
    'Смотри, что нашла: https://tavo.test/u/eva.chernova',
    'Ого',
    'В субботу едем? Обещают солнце, но зонты всё равно возьмём',
    'Едем!',
    '🔥🔥🔥',
    'Я тут подумал(а): если выйти в шесть, то к рассвету как раз успеем на мост. Народу не будет, свет будет мягкий, а кофе можно взять с собой в термосе. Что скажешь?',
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

const idsOf = (chance: Chance) => {
  const end = chance.uuid().slice(0, -6)
  let made = 0
  return { uuid: () => `${end}${(++made).toString(16).padStart(6, '0')}` }
}

/** Half a sentence a minute, until a while ago. */
function talk(
  chance: Chance,
  [one, other]: [string, string],
  language: 'ru' | 'en',
  count: number,
  age: number,
) {
  const words = lines[language]
  const begin = Date.now() - age - count * minute
  const ids = idsOf(chance)
  return Array.from({ length: count }, (_, i): Message => {
    const id = datedId(idEpoch - age - (count - i) * minute, ids)
    const at = (begin + i * minute) * 1000
    const text = words[i % words.length]!
    // A word of one, and now and then two in a row.
    const senderId = i % 5 === 3 || i % 2 === 0 ? one : other
    return { id, senderId, clientMessageId: id, createdAt: at, updatedAt: at, text }
  })
}

/** The host's talks: of every length, and in both languages. */
export function firstChats({ host, friends, chance }: Beginning): Conversation[] {
  const talks: [username: string | undefined, count: number, unread: number][] = [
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
  return talks.map(([username, count, unread], place) => {
    const peer = friends.find(each => each.username === username)
    const peerId = peer?.id ?? chance.uuid()
    const age = 4 * minute + place ** 2 * 0.2 * day
    // Whoever has the last word has not read what came after it.
    const messages = talk(chance, [peerId, host.id], peer ? languageOf(peer) : 'ru', count, age)
    for (const each of messages.slice(count - unread)) each.senderId = peerId
    const lastRead = messages.at(-1 - unread)?.id
    const mine = { unreadCount: unread, unreadRevision: unread, ...(lastRead && { lastReadId: lastRead }) }
    const theirs = {
      unreadCount: 0,
      unreadRevision: 0,
      lastReadId: messages.at(place % 3 === 1 ? -3 : -1)?.id,
    }
    const readers = new Map([
      [host.id, mine],
      [peerId, { ...theirs, lastReadId: theirs.lastReadId ?? messages[0]!.id }],
    ])
    return { id: chance.uuid(), messages, readers }
  })
}
