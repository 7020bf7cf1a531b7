/*
 * Plays short stories against UnreadNotifications and compares the count it shows and the number
 * of its calls to markAllRead. Each row of the table names keys of `steps`, which run in order on
 * a fresh inbox with five unread entries. The inbox holds back the answer to markAllRead until a
 * step gives it, so a row can put news between the request and its answer.
 */
import { expect, test } from 'vitest'
import { Errands } from '@/core/errands'
import { ApiException } from '@/core/network/api_exception'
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
  // `void` drops the function that would end the look, so the member keeps looking for the rest of
  // the row.
  look: ({ unread }) => void unread.look(),
  'look and leave': ({ unread }) => unread.look()(),
  listed: ({ unread }) => unread.list()(true),
  'one comes': ({ unread }) => unread.hear(1),
  'one comes while it is listed': ({ unread }) => {
    // The list is asked for before the news and arrives after it: the number it remembered is one
    // behind, so its arrival marks nothing.
    const listed = unread.list()
    unread.hear(1)
    listed(true)
  },
  'opened anew': ({ unread }) => unread.forgetList(),
  answered: ({ inbox }) => inbox.answer(),
  'no answer': ({ inbox }) => inbox.answer(new ApiException({})),
} satisfies Record<string, (all: { inbox: SlowInbox; unread: UnreadNotifications }) => void>

test.each<[what: string, given: (keyof typeof steps)[], shown: number, marks: number]>([
  ['what nobody looks at stays unread', ['listed'], 5, 0],
  ['… and what is not listed yet', ['look'], 5, 0],
  ['a look at the list reads all', ['look', 'listed', 'answered'], 0, 1],
  ['… also a late one', ['listed', 'look', 'answered'], 0, 1],
  ['what comes while it is told stays new', ['look', 'listed', 'one comes', 'answered'], 1, 1],
  ['… until it is listed', ['look', 'listed', 'one comes', 'listed', 'answered', 'answered'], 0, 2],
  ['… which an older answer does not do', ['look', 'one comes while it is listed'], 1, 0],
  ['who has left reads nothing more', ['look and leave', 'listed'], 5, 0],
  ['… nor does a list that was left before it came', ['listed', 'opened anew', 'look'], 5, 0],
  ['after a failure it is told again later', ['look', 'listed', 'no answer'], 5, 1],
  ['… or with another look', ['look', 'listed', 'no answer', 'look', 'answered'], 0, 2],
])('%s', async (_, given, shown, marks) => {
  const inbox = new SlowInbox()
  const unread = new UnreadNotifications(inbox, new Errands())
  await unread.refresh()
  for (const step of given) {
    steps[step]({ inbox, unread })
    // The promise callbacks that a step sets off run before the next step begins.
    await new Promise(resolve => setImmediate(resolve))
  }
  expect([unread.state.value, inbox.marks]).toEqual([shown, marks])
})
