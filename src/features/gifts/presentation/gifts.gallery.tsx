/*
 * Shows gift tiles and the gift entry of a profile with sample gifts. The tiles cover an own
 * featured gift, a gift from somebody with a handler, and one without sender or handler.
 */
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import type { GiftDefinition } from '../domain/gift'
import { GiftTile } from './gift_collection_screen'
import { ProfileGiftEntryView } from './profile_gift_entry'

const file = { url: '', sha256: '', size: 1 }

/**
 * The name also serves as the folder of the cover, which is found relative to this module.
 */
const gift = (name: string): GiftDefinition => ({
  id: name,
  nameRu: name,
  nameEn: name,
  durationMs: 3000,
  width: 480,
  height: 480,
  cover: {
    ...file,
    url: new URL(`../../../../service/areas/gifts/files/${name}/cover.webp`, import.meta.url).href,
  },
  animation: file,
  audio: file,
})

const [heart, crown, star] = [gift('heart'), gift('crown'), gift('star')]
const nothing = () => {}

/**
 * The ids come from the position, because the same gift may be passed twice, as heart is below.
 */
const entry = (isOwn: boolean, ...gifts: GiftDefinition[]) => (
  <Phone height={150}>
    <ProfileGiftEntryView
      isOwn={isOwn}
      featured={gifts.map((gift, i) => ({ id: String(i), gift }))}
      open={nothing}
    />
  </Phone>
)

/**
 * Seven gifts fill the profile entry in one sample; the empty entry appears both for a visitor and
 * for the owner.
 */
export default {
  'a collection': (
    <Phone height={420}>
      <GiftTile item={{ id: '1', gift: crown, sender: people.mira }} isOwn isFeatured onClick={nothing} />
      <GiftTile item={{ id: '2', gift: heart, sender: people.long }} onClick={nothing} />
      <GiftTile item={{ id: '3', gift: star }} />
    </Phone>
  ),
  'on a profile': entry(false, heart, crown, star, heart, crown, star),
  'on a profile, none': entry(false),
  'on the own profile, none': entry(true),
} satisfies Gallery
