/*
 * Lets fast-check invent histories of a member, other members and a slow service, and compares
 * what `Records` shows with what the service holds. Writes wait in `toService` and arrive in
 * order; answers wait in `onTheirWay` and are delivered in any order. Along the way, hearts still
 * waiting for their answer must show as the member left them. At the end both queues are emptied,
 * and the records in memory and those restored after a restart are held against the service.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { type RecordKeeper, Records } from './records'

// A note has a text that its writer edits, a heart of the member with the count of all hearts, and replies. A service
// answers what was true when it was asked; the answers arrive in any order, or get lost, while the member goes on.

interface Note {
  readonly id: string
  readonly text: string
  readonly liked: boolean
  readonly likes: number
  readonly replies: number
}

const ids = ['a', 'b', 'c', 'd']
const newNote = (id: string): Note => ({ id, text: '', liked: false, likes: 0, replies: 0 })
/**
 * A note that already has the wanted heart is returned as it is, so applying this twice counts
 * once: 3 likes become 4, then stay 4.
 */
const withLiked =
  (liked: boolean) =>
  (note: Note): Note =>
    note.liked === liked ? note : { ...note, liked, likes: note.likes + (liked ? 1 : -1) }

class Phone implements RecordKeeper<Note> {
  readonly kept = new Map<string, Note>()
  keep = (notes: readonly Note[]) => {
    for (const note of notes) this.kept.set(note.id, note)
  }
  /**
   * Ids without a kept copy are left out.
   */
  read = async (wanted: readonly string[]) => wanted.flatMap(id => this.kept.get(id) ?? [])
  forget = (id: string) => void this.kept.delete(id)
}

const newRecords = (phone: Phone, most = 100) =>
  new Records<Note>({ groups: [['liked', 'likes'], ['replies']], most }, phone)

const id = fc.constantFrom(...ids)
/**
 * Of 16 parts, 3 go to arrivals, 6 to answers and one to each other step, so that the queues empty
 * about as fast as they fill.
 */
const step = fc.oneof(
  fc.record({ do: fc.constant('read' as const), ids: fc.uniqueArray(id, { minLength: 1 }) }),
  fc.record({ do: fc.constant('like' as const), id, fails: fc.boolean() }),
  fc.record({ do: fc.constant('edit' as const), id, text: fc.string({ maxLength: 2 }) }),
  fc.record({ do: fc.constant('reply' as const), id }),
  fc.record({ do: fc.constant('others like' as const), id }),
  fc.record({ do: fc.constant('look' as const), id }),
  fc.record({ do: fc.constant('look away' as const), id }),
  { weight: 3, arbitrary: fc.record({ do: fc.constant('arrive' as const) }) },
  { weight: 6, arbitrary: fc.record({ do: fc.constant('answer' as const), which: fc.nat() }) },
)

test('whatever the order of the answers, what the member did stays, and the newest reading is true', async () => {
  await fc.assert(
    fc.asyncProperty(
      fc.array(step, { maxLength: 60, size: 'max' }),
      fc.constantFrom(2, 100),
      async (steps, most) => {
        const service = new Map(ids.map(each => [each, newNote(each)]))
        const change = (one: string, fields: Partial<Note>) =>
          service.set(one, { ...service.get(one)!, ...fields })
        const phone = new Phone()
        const records = newRecords(phone, most)
        const toService: (() => void)[] = []
        const onTheirWay: (() => void)[] = []
        const looks = new Map<string, () => void>()
        // Hearts under way, by note, with the state that the member chose; a note has at most one.
        const wanted = new Map<string, boolean>()

        const read = (some: readonly string[]) => {
          // The moment and the notes are taken now, but put only when the returned function runs.
          // A reading can thus be out of date when it arrives, and `asked` tells the records how
          // old it is.
          const asked = records.moment()
          const notes = some.map(each => service.get(each)!)
          return () => records.put(notes, asked)
        }
        read(ids)()

        for (const happening of steps) {
          if (happening.do === 'arrive') toService.shift()?.()
          else if (happening.do === 'answer') {
            // Picks any waiting answer: 7 with three waiting takes the one at index 1. With none
            // waiting, the remainder by 1 is 0 and `splice` gives nothing.
            const [answer] = onTheirWay.splice(happening.which % Math.max(1, onTheirWay.length), 1)
            answer?.()
          } else if (happening.do === 'read') onTheirWay.push(read(happening.ids))
          else if (happening.do === 'look') {
            if (!looks.has(happening.id))
              looks.set(
                happening.id,
                records.listen(happening.id, () => {}),
              )
            // The note may have left memory while nobody looked; its kept copy lets the member see
            // it and act on it again.
            await records.restore([happening.id])
          } else if (happening.do === 'look away') {
            looks.get(happening.id)?.()
            looks.delete(happening.id)
          } else {
            const { id: one } = happening
            const note = service.get(one)!
            if (happening.do === 'others like') change(one, { likes: note.likes + 1 })
            // Members act only on notes that they see, and a heart waits for its answer.
            if (!records.get(one) || !looks.has(one)) continue
            if (happening.do === 'edit' || happening.do === 'reply') {
              const asked = records.moment()
              // Keeps a listener on the note until the answer is settled, even if the member looks
              // away in the meantime.
              const letGo = records.listen(one, () => {})
              toService.push(() => {
                // Counted on arrival, not when the member acted: two replies sent at 0 make 1 and
                // then 2, where an earlier count would give 1 twice.
                const { replies } = service.get(one)!
                const written = happening.do === 'edit' ? { text: happening.text } : { replies: replies + 1 }
                change(one, written)
                onTheirWay.push(() => {
                  records.settle(one, written, asked)
                  letGo()
                })
              })
            } else if (happening.do === 'like' && !wanted.has(one)) {
              const liked = !records.get(one)!.liked
              wanted.set(one, liked)
              const undo = records.wish(one, withLiked(liked))
              // The service takes the heart at once and only the answer is late, so a reading made
              // in between may already contain it.
              if (!happening.fails) service.set(one, withLiked(liked)(note))
              onTheirWay.push(() => {
                wanted.delete(one)
                // The heart goes into the record before the wish is withdrawn; the other way
                // round, the old heart would come back for an instant.
                if (!happening.fails) records.change(one, withLiked(liked))
                undo()
              })
            }
          }
          // A wished note that had left memory would fail too, since undefined is neither true nor
          // false.
          for (const [one, liked] of wanted) expect(records.get(one)?.liked).toBe(liked)
        }

        // Writes go first, as each one adds its answer to the queue that the next line empties.
        for (const arrive of toService) arrive()
        for (const answer of onTheirWay) answer()
        // The count of likes is left out: hearts of others may have come after the last reading,
        // and the phone cannot know them yet.
        const own = ({ text, liked, replies }: Note) => ({ text, liked, replies })
        const restarted = newRecords(phone)
        await restarted.restore(ids)
        for (const one of ids) {
          const truth = own(service.get(one)!)
          for (const shown of [records.get(one), restarted.get(one)]) {
            if (shown) expect(own(shown)).toEqual(truth)
            // A record that has left memory may have to be asked for again.
            else expect(most).toBeLessThan(ids.length)
          }
        }
        // A last reading with nothing under way must bring every remaining note into full
        // agreement, likes included.
        read(ids)()
        for (const one of ids) if (records.get(one)) expect(records.get(one)).toEqual(service.get(one))
      },
    ),
    { numRuns: 1000 },
  )
})
