/*
 * Shows the privacy settings view with fixed data and callbacks that do nothing: with all settings
 * known, with two being saved, while loading and after a failure.
 */
import { ApiException } from '@/core/network/api_exception'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import type { Loaded } from '@/platform/container/container'
import type { MyPrivacy } from '../domain/privacy'
import { PrivacySettingsView } from './privacy_settings'

const known: MyPrivacy = {
  isPrivate: false,
  showActivity: true,
  messagesFrom: 'following',
  callsFrom: 'nobody',
}

const settings = (privacy: Loaded<MyPrivacy>, saving: Partial<MyPrivacy> = {}) => (
  <Phone height={480}>
    <PrivacySettingsView privacy={privacy} saving={saving} change={() => {}} retry={() => {}} />
  </Phone>
)

/**
 * Values being saved cover the known ones: 'two being saved' shows a private account and calls
 * from everyone, though `known` says otherwise.
 */
export default {
  known: settings({ value: known, busy: false }),
  'two being saved': settings({ value: known, busy: false }, { isPrivate: true, callsFrom: 'everyone' }),
  'on their way': settings({ busy: true }),
  unknown: settings({ error: new ApiException({}), busy: false }),
} satisfies Gallery
