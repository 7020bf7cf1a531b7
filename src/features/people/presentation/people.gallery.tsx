/*
 * Sample views of names, lists of names, member rows and the explanation of the badge, each in a
 * phone frame. The same three sample people appear throughout, so the cases can be compared with
 * each other.
 */
import { Button } from '@/app/widgets/button/button'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import { UserName, UserNameSpan } from './user_name'
import { UserNames } from './user_names'
import { UserTile } from './user_tile'
import { VerifiedProfileInfo } from './verified_badge'

const { mira, ilya, long } = people
/**
 * Spacing for the cases that show bare names; the rows are placed in the frame without it.
 */
const pad = { padding: 16, display: 'grid', gap: 12 }

/**
 * Each key names a case. "satisfies" checks the shape against Gallery and still keeps the exact
 * keys in the type.
 */
export default {
  names: (
    <Phone height={140}>
      <div style={pad}>
        {[mira, ilya, long].map(user => (
          <UserName key={user.id} user={user} />
        ))}
      </div>
    </Phone>
  ),
  'names in a sentence': (
    <Phone height={200}>
      <div style={pad}>
        <p>
          <UserNames users={[mira, ilya, long]} isLink /> liked your photo
        </p>
        <p>
          <UserNames users={[mira, ilya]} handles /> · <UserNameSpan user={mira} />
        </p>
      </div>
    </Phone>
  ),
  rows: (
    <Phone height={280}>
      <UserTile user={mira} />
      <UserTile user={ilya} subtitle="Подписан на вас" trailing={<Button compact>Подписаться</Button>} />
      <UserTile user={long} />
      <UserTile user={long} trailing={<Button compact>Follow</Button>} />
    </Phone>
  ),
  'what the badge means': (
    <Phone>
      <VerifiedProfileInfo close={() => {}} />
    </Phone>
  ),
} satisfies Gallery
