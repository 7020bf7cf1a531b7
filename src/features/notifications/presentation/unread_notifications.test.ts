import { expect, test } from 'vitest'
import { UnreadNotifications } from './unread_notifications'

/** An inbox whose answers come when the test says so. */
class SlowInbox {
  marks = 0
  answer = (_outcome?: Error) => {}
  unreadCount = async () => 5

  markAllRead() {
    this.marks++
    return new Promise<void>((resolve, reject) => {
      this.answer = outcome => (outcome ? reject(outcome) : resolve())
    })
  }
}

const steps = {
  look: ({ unread }) => void unread.look(),
  'look and leave': ({ unread }) => unread.look()(),
  'one comes': ({ unread }) => unread.hear(1),
  answered: ({ inbox }) => inbox.answer(),
  'no answer': ({ inbox }) => inbox.answer(new Error('lost')),
} satisfies Record<string, (all: { inbox: SlowInbox; unread: UnreadNotifications }) => void>

test.each<[what: string, given: (keyof typeof steps)[], shown: number, marks: number]>([
  ['what nobody looks at stays unread', [], 5, 0],
  ['a look reads all', ['look', 'answered'], 0, 1],
  ['what comes while it is told is told, too', ['look', 'one comes', 'answered'], 1, 2],
  ['… and is read', ['look', 'one comes', 'answered', 'answered'], 0, 2],
  ['what comes before one’s eyes is read', ['look', 'answered', 'one comes', 'answered'], 0, 2],
  ['who has left reads nothing more', ['look and leave', 'one comes', 'answered'], 1, 1],
  ['a failure waits for the next reason', ['look', 'no answer'], 5, 1],
  ['… such as another look', ['look', 'no answer', 'look', 'answered'], 0, 2],
])('%s', async (_, given, shown, marks) => {
  const inbox = new SlowInbox()
  const unread = new UnreadNotifications(inbox)
  await unread.refresh()
  for (const step of given) {
    steps[step]({ inbox, unread })
    await new Promise(resolve => setImmediate(resolve))
  }
  expect([unread.state.value, inbox.marks]).toEqual([shown, marks])
})
