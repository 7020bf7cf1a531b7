/*
 * Keeps notes in a map by tag, so a note shown under a tag that is already there replaces the
 * earlier one.
 */
import type { Shade, ShadeNote } from '@/platform/worker/shade'

/** A phone's notifications, for tests. */
export class MemoryShade implements Shade {
  repeats = false
  readonly notes = new Map<string, ShadeNote>()

  async show(note: ShadeNote) {
    this.notes.set(note.tag, note)
  }

  async shown() {
    return Array.from(this.notes.values(), note => ({
      ...note,
      // Goes by the tag, and so also removes a later note that has taken it over.
      close: () => void this.notes.delete(note.tag),
    }))
  }

  get texts() {
    return Array.from(this.notes.values(), ({ title, body }) => `${title}: ${body}`)
  }
}
