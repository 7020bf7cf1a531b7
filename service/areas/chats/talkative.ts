/*
 * Lets one member answer by himself: when a message is written to him he waits, reads it, types,
 * and replies in the script it was written in.
 */
import { setTimeout as after } from 'node:timers/promises'
import type { World } from '../../world'
import { type Chats, peerIn } from './chats'

/** Answers whatever anybody writes, and every call. */
export const talker = 'nino'

const answers = {
  ru: ['Ого!', 'Расскажи ещё', 'Серьёзно?', 'Я сейчас на рынке, но слушаю', '😂', 'А помнишь Батуми?'],
  en: ['Oh!', 'Tell me more', 'Really?', 'I am at the market, but listening', '😂', 'Remember Batumi?'],
}

export function talkative({ members }: World, chats: Chats) {
  // Counted over all conversations together, so the answers go round between them.
  let said = 0
  // Without ref, a waiting answer does not keep the process running.
  const pause = (ms: number) => after(ms, undefined, { ref: false })
  chats.written.on('message', async (conversation, message) => {
    const id = peerIn(conversation, message.senderId)
    if (members.find(id)?.username !== talker) return
    await pause(600)
    chats.read(conversation, id, message.id)
    chats.type(conversation, id)
    await pause(1500)
    const language = /[а-яё]/i.test(message.text ?? '') ? 'ru' : 'en'
    const text = answers[language][said++ % answers[language].length]!
    // Looked up again, as he may have left during the pauses.
    if (members.find(id)) chats.put(conversation, id, { text })
  })
}
