/*
 * Supplies fixed members, profile limits and camera pictures, so that views can be drawn from
 * plain values. The portraits are only paths below /service/content, so they appear where that
 * content is served.
 */
import type { TavoPlusColor } from '@/core/appearance/tavo_plus_color'
import type { RoomVideo } from '@/core/livekit/room_video'
import type { Picture } from '@/core/pictures/picture'

/**
 * Pads the number to two digits: 1 becomes 01.webp, while 12 would stay as it is.
 */
const portrait = (number: number): Picture => ({
  url: `/service/content/portraits/${String(number).padStart(2, '0')}.webp`,
})

/**
 * The optional fields let a sample go without a username, picture or frame, as the one with the
 * long name does.
 */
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

/** What the local service asks of a profile. */
export const profileLimits = {
  displayNameMax: 40,
  usernameMin: 3,
  usernameMax: 30,
  usernamePattern: /^[a-z0-9_.]{3,30}$/,
  bioMax: 160,
  cityMax: 80,
  minAge: 16,
  usernameChangeDays: 14,
}

/**
 * Stands in for a camera track without any stream: attaching sets a poster on the element, so a
 * still picture shows where the video would play. Detaching returns the element unchanged, poster
 * included.
 */
const showing = (poster: string): RoomVideo => ({
  track: {
    attach: element => Object.assign(element, { poster }),
    detach: element => element,
  },
  mirrored: false,
  hidden: false,
})
/** Pictures as they come from somebody's camera. */
export const roomVideos = {
  dark: showing('/service/content/portraits/03.webp'),
  bright: showing(
    `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" width="9" height="16"><rect width="9" height="16" fill="white"/></svg>')}`,
  ),
}
