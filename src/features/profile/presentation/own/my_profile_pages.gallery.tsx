/*
 * Lays out the pages around the member's own profile in sample states, from editing to the QR
 * code. The views get their props directly and their callbacks do nothing, so a passing state such
 * as a save under way stands still. Small helpers set each view in a phone and take only what
 * differs from a common sample. Each key of the exported object names one state.
 */
import type { ReactNode } from 'react'
import { ScrollFill } from '@/app/widgets/layout/scroll_fill'
import { ApiException } from '@/core/network/api_exception'
import type { MyProfile } from '@/features/people/domain/profile'
import { liveBackgrounds } from '@/features/people/domain/profile_background'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people, profileLimits } from '@/gallery/samples'
import { BackgroundPicker } from '../tavo_plus/background_picker'
import { LiveBackgroundPreviewView, LiveBackgroundShopView } from '../tavo_plus/live_background_shop'
import { TavoPlusSettingsView } from '../tavo_plus/tavo_plus_settings'
import { EditProfileView } from './edit_profile_screen'
import { MyQrCodeView } from './my_qr_code_screen'
import type { ProfileFormState } from './profile_form'

const { mira, long } = people
/**
 * Async, so that it also fits a prop that has to give a promise, such as save.
 */
const nothing = async () => {}
/**
 * Counted from the moment of loading, so the end of the lock lies nine days ahead whenever the
 * gallery is opened. A fixed date would pass one day.
 */
const soon = new Date(Date.now() + 9 * 24 * 3600 * 1000)

/**
 * Has Tavo+, without which the edit page leaves out the field for the background.
 */
const profile: MyProfile = {
  user: { ...mira, hasTavoPlus: true },
  isPrivate: false,
  counts: { posts: 22, followers: 90, following: 47 },
  bio: 'Снимаю город на рассвете. Кофе без сахара.',
  city: 'Москва',
  background: 'alpineLake',
  profileIncognito: false,
  liveArrivalEffect: 'velvet',
}
const untouched: ProfileFormState = { draft: {}, isChecked: false, isSaving: false }

/**
 * Both changes are laid over the samples one level deep. A new user therefore replaces the whole
 * user, and the sample without Tavo+ has to bring all of its fields.
 */
const edit = (form: Partial<ProfileFormState>, change: Partial<MyProfile> = {}) => (
  <Phone>
    <EditProfileView
      profile={{ ...profile, ...change }}
      limits={profileLimits}
      form={{ ...untouched, ...form }}
      change={nothing}
      save={nothing}
    />
  </Phone>
)
/**
 * With minHeight 0 this box may become lower than its content, so the content scrolls inside the
 * phone and does not stretch it.
 */
const sheet = (content: ReactNode) => (
  <Phone>
    <div style={{ display: 'flex', flexDirection: 'column', flex: 1, minHeight: 0, overflow: 'auto' }}>
      {content}
    </div>
  </Phone>
)

/**
 * Prices rise by 100 from 300, and the first two are owned. The third costs 300 + 100 * 2 = 500,
 * more than the balance of 450. Which background falls into which case follows from the order of
 * liveBackgrounds, so a change of that order also changes what the previews show.
 */
const catalog = {
  balance: 450,
  backgrounds: liveBackgrounds.map((background, i) => ({
    background,
    coinPrice: 300 + 100 * i,
    owned: i < 2,
  })),
}
const preview = (background: (typeof liveBackgrounds)[number], isBuying = false) =>
  sheet(
    <LiveBackgroundPreviewView
      background={background}
      current="aurora"
      catalog={catalog}
      isBuying={isBuying}
      buy={nothing}
      apply={nothing}
    />,
  )
/**
 * The type is taken from the view's own props, so a state that the view no longer accepts fails
 * the type check here.
 */
const shop = (state: Parameters<typeof LiveBackgroundShopView>[0]['catalog']) =>
  sheet(<LiveBackgroundShopView catalog={state} current="aurora" look={nothing} retry={nothing} />)

/**
 * The sample with wrong fields sets isChecked, since the view hides problems until then. The one
 * with a taken username needs no such flag, because a refusal shows without it.
 */
export default {
  edit: edit({}),
  'edit: wrong fields': edit({ draft: { displayName: ' ', username: 'ми' }, isChecked: true }),
  'edit: the username is taken': edit({
    draft: { username: 'vera' },
    refusal: { username: 'vera', error: new ApiException({ statusCode: 409, code: 'username_taken' }) },
  }),
  'edit: the username is locked, being saved': edit(
    { isSaving: true },
    { usernameChangeAvailableAt: soon, previousUsername: 'mira.levina' },
  ),
  'edit: without Tavo+': edit({}, { user: { ...long, hasTavoPlus: false } }),
  backgrounds: sheet(<BackgroundPicker current="orchid" choose={nothing} />),
  shop: shop({ value: catalog, busy: false }),
  'shop, on its way': shop({ busy: true }),
  'shop, without a network': shop({ error: new ApiException({}), busy: false }),
  'a live background that one has': preview('aurora'),
  'a live background that one has bought': preview('lighthouse'),
  'a live background that is being bought': preview('pocketWatch', true),
  'a live background that costs too much': preview('saturn'),
  'Tavo+ settings': (
    <Phone>
      <ScrollFill>
        <TavoPlusSettingsView profile={profile} saving={{ profileIncognito: true }} ask={nothing} />
      </ScrollFill>
    </Phone>
  ),
  'QR code': (
    <Phone>
      <ScrollFill>
        <MyQrCodeView user={long} link="https://tavo.example/u/4f3c" share={nothing} />
      </ScrollFill>
    </Phone>
  ),
} satisfies Gallery
