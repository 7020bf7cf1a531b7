/*
 * Sample states of a profile page, for another member and for oneself. One base profile and one
 * neutral relationship are the starting point, and each entry overrides only the fields it is
 * about. The helpers merge these changes, wrap the result as loaded data and draw the real views
 * in a phone frame with callbacks that do nothing.
 */
import { ApiException } from '@/core/network/api_exception'
import type { ProfileView } from '@/features/people/domain/profile'
import type { ProfileBackground } from '@/features/people/domain/profile_background'
import type { Relationship } from '@/features/people/domain/relationship'
import type { UserSummary } from '@/features/people/domain/user_summary'
import type { RelationActions } from '@/features/people/presentation/use_relation_actions'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import type { Loaded } from '@/platform/container/container'
import { MyProfileView } from './own/my_profile_screen'
import { MyAvatarView } from './photo/my_avatar'
import { MemberProfileView } from './profile_screen'

const { mira, ilya, long } = people
/**
 * Async, so that whoever awaits a refresh or an action gets a promise that is fulfilled at once.
 */
const nothing = async () => {}

/**
 * No ties in either direction; a sample's relationship is laid over this one.
 */
const stranger: Relationship = { follow: 'none', followsYou: false, blockedByYou: false }
/**
 * The base is an open account with everything visible. Changing it alters each entry that doesn't
 * override the changed field.
 */
const profile: ProfileView = {
  user: ilya,
  isPrivate: false,
  counts: { posts: 12, followers: 1234, following: 348 },
  bio: 'Горы по выходным, код по будням',
  city: 'Алматы',
  background: 'standard',
  canSeeContent: true,
  relationship: stranger,
}
/**
 * The two flags go together here: a private account whose content the viewer may not see. The
 * blocked sample sets only `canSeeContent`, so its account isn't private.
 */
const closed = { isPrivate: true, canSeeContent: false }

/**
 * Takes the loading state whole, so it also serves the entries without a profile: loading, not
 * found and no network.
 */
const screen = (profile: Loaded<ProfileView>, running?: RelationActions['running']) => (
  <Phone>
    <MemberProfileView
      profile={profile}
      refresh={nothing}
      retry={nothing}
      relations={{ running, run: nothing }}
    />
  </Phone>
)
/**
 * The avatar is handed over as a function of the user, which lets the sample put in the plain view
 * in place of the one that watches providers.
 */
const own = (user: UserSummary, background: ProfileBackground) => (
  <Phone>
    <MyProfileView
      profile={{ value: { ...profile, user, background }, busy: false }}
      refresh={nothing}
      retry={nothing}
      avatar={user => <MyAvatarView user={user} isChanging={false} choose={nothing} remove={nothing} />}
    />
  </Phone>
)
/**
 * `relationship` is taken out and merged on its own, so a part of it is enough: `{ followsYou:
 * true }` keeps `follow: 'none'` and `blockedByYou: false`. The other fields are replaced whole,
 * which is why a sample that changes `counts` gives all three numbers.
 */
const state = (
  {
    relationship,
    ...change
  }: Partial<Omit<ProfileView, 'relationship'>> & { relationship?: Partial<Relationship> },
  running?: RelationActions['running'],
) =>
  screen(
    { value: { ...profile, ...change, relationship: { ...stranger, ...relationship } }, busy: false },
    running,
  )

export default {
  public: state({ user: mira, background: 'statusGold' }),
  'being followed': state({}, 'follow'),
  followed: state({ relationship: { follow: 'following', followsYou: true } }),
  'follows you': state({ relationship: { followsYou: true } }),
  private: state({ ...closed }),
  'private, asked': state({ ...closed, relationship: { follow: 'requested', followsYou: true } }),
  blocked: state({ canSeeContent: false, relationship: { blockedByYou: true } }),
  'long names, many followers, no posts': state({
    user: long,
    counts: { posts: 0, followers: 12_345_678, following: 7500 },
    bio: 'Музыка, книги и очень длинные поезда.\nПишу письма от руки.\nhttps://example.com/ein-sehr-langer-pfad-ohne-ende-und-pausen',
    city: 'Llanfairpwllgwyngyllgogerychwyrndrobwllllantysiliogogogoch',
  }),
  oneself: own(mira, 'aurora'),
  'oneself, without a photo': own(long, 'standard'),
  'on its way': screen({ busy: true }),
  'not found': screen({ error: new ApiException({ statusCode: 404 }), busy: false }),
  'without a network': screen({ error: new ApiException({}), busy: false }),
} satisfies Gallery
