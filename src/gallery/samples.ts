import type { TavoPlusColor } from '@/core/appearance/tavo_plus_color'
import type { Picture } from '@/core/pictures/picture'

const portrait = (number: number): Picture => ({
  url: `/service/content/portraits/${String(number).padStart(2, '0')}.webp`,
})

interface Sample {
  readonly id: string
  readonly displayName: string
  readonly username?: string
  readonly isVerified: boolean
  readonly hasTavoPlus: boolean
  readonly avatar?: Picture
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
    avatar: portrait(1),
    avatarFrame: 'gold',
  },
  ilya: {
    id: 'ilya',
    displayName: 'Илья Королёв',
    username: 'ilya',
    isVerified: false,
    hasTavoPlus: false,
    avatar: portrait(2),
  },
  long: {
    id: 'long',
    displayName: 'Konstantin-Alexander von Hohenfriedeberg-Lichtenstein',
    isVerified: true,
    hasTavoPlus: false,
  },
} satisfies Record<string, Sample>
