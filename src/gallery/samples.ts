import type { TavoPlusColor } from '@/core/appearance/tavo_plus_color'

const portrait = (number: number) => `/service/content/portraits/${String(number).padStart(2, '0')}.webp`

interface Sample {
  readonly id: string
  readonly displayName: string
  readonly username?: string
  readonly isVerified: boolean
  readonly hasTavoPlus: boolean
  readonly avatarUrl?: string
  readonly avatarFrame?: TavoPlusColor
}

/** Members for the galleries of views. The pictures are those of the local service. */
export const people = {
  mira: {
    id: 'mira',
    displayName: 'Mira Holm',
    username: 'mira.holm',
    isVerified: true,
    hasTavoPlus: true,
    avatarUrl: portrait(1),
    avatarFrame: 'gold',
  },
  ilya: {
    id: 'ilya',
    displayName: 'Илья Королёв',
    username: 'ilya',
    isVerified: false,
    hasTavoPlus: false,
    avatarUrl: portrait(2),
  },
  long: {
    id: 'long',
    displayName: 'Konstantin-Alexander von Hohenfriedeberg-Lichtenstein',
    isVerified: true,
    hasTavoPlus: false,
  },
} satisfies Record<string, Sample>
