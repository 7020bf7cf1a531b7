import { shorten } from '@/core/letters'

/** A letter that nothing behind it can change. */
const plainLetter = /^[a-zа-яё](?![^a-zа-яё])/i

/** The first letters of the first two words. */
export function initialsOf(name: string): string {
  const words = name.trim().split(/\s+/).slice(0, 2)
  return words.map(word => firstLetter(word).toUpperCase()).join('')
}

/** The first letter as people see it: many emoji are made of several characters. Asking the browser takes a while. */
const firstLetter = (word: string) => plainLetter.exec(word)?.[0] ?? shorten(word, 1)
