/** "Malaga" finds Málaga and "Гетеборг" finds Гётеборг, as people type them. */
export function plain(text: string) {
  return text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase()
}
