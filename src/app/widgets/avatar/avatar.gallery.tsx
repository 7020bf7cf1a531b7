/*
 * Sets out avatars, comment frames and coins as ready-made elements, each under a key that names
 * the states to compare. `satisfies` checks the whole object against `Gallery`. The avatars at 62
 * stay below the 72 from which `UserAvatar` wraps a photo in `PinchZoom`; those at 84 are above
 * it.
 */
import { type TavoPlusColor, tavoPlusColorNames, tavoPlusColors } from '@/core/appearance/tavo_plus_color'
import { useTexts } from '@/core/l10n/react'
import type { Gallery } from '@/gallery/gallery'
import { people } from '@/gallery/samples'
import { PremiumCommentFrame } from './premium_comment_frame'
import { TavoCoinMark } from './tavo_coin_mark'
import { UserAvatar } from './user_avatar'

const { mira, ilya, long } = people
const row = { display: 'flex', flexWrap: 'wrap', alignItems: 'center', gap: 16, padding: 16 } as const
const bubble = { padding: 12, background: 'var(--sheet)', borderRadius: 12 }

/**
 * A component of its own, because `useTexts` is a hook and the elements below are made while the
 * module loads, outside any render.
 */
const ColorName = ({ color }: { color: TavoPlusColor }) => useTexts(tavoPlusColorNames)[color]

/**
 * In the ring samples `avatarFrame: undefined` must follow the spread, or a frame of the sample
 * person would stay. The frames of three sizes end up in one flat list, so their keys join colour
 * and size. There `i % 2` takes the two people in turn, and 44 alone also shows a ring.
 */
export default {
  'photo, initials, a photo that fails': (
    <div style={row}>
      <UserAvatar user={{ displayName: 'Mira Holm', avatar: mira.avatar }} size={62} />
      <UserAvatar user={{ displayName: 'Илья Королёв' }} size={62} />
      <UserAvatar user={{ ...long, avatar: { url: '/media/gone' } }} size={62} />
      <UserAvatar user={{ displayName: '' }} size={62} />
    </div>
  ),
  'new stories, seen stories, on air': (
    <div style={row}>
      {(['new', 'seen', 'live'] as const).map(ring => (
        <UserAvatar key={ring} user={{ ...mira, avatarFrame: undefined }} size={62} ring={ring} />
      ))}
      <UserAvatar user={{ displayName: 'Илья Королёв' }} size={62} ring="new" />
    </div>
  ),
  'frames of Tavo+': (
    <div style={row}>
      {[84, 44, 24].flatMap(size =>
        tavoPlusColors.map((avatarFrame, i) => (
          <UserAvatar
            key={avatarFrame + size}
            user={{ ...[mira, ilya][i % 2]!, avatarFrame }}
            size={size}
            ring={size === 44 ? 'new' : undefined}
          />
        )),
      )}
    </div>
  ),
  'comments of Tavo+': (
    <div style={{ ...row, display: 'grid' }}>
      {[undefined, ...tavoPlusColors].map(color => (
        <PremiumCommentFrame key={color ?? 'none'} color={color}>
          <div style={bubble}>{color ? <ColorName color={color} /> : 'no frame'}</div>
        </PremiumCommentFrame>
      ))}
    </div>
  ),
  coins: (
    <div style={row}>
      {[14, 20, 32, 64].map(size => (
        <TavoCoinMark key={size} size={size} />
      ))}
    </div>
  ),
} satisfies Gallery
