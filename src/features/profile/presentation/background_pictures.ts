import type { LiveBackground, ProfileBackground } from '@/features/people/domain/profile_background'

const files = import.meta.glob<string>('/pictures/backgrounds/*', {
  query: '?url',
  import: 'default',
  eager: true,
})

/** Undefined for a background without a picture, which the style sheet draws. */
export const pictureOf = (background: ProfileBackground): string | undefined =>
  files[`/pictures/backgrounds/${background}.webp`]

export const filmOf = (background: LiveBackground): string =>
  files[`/pictures/backgrounds/${background}.mp4`]!
