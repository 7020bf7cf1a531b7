/*
 * Shows the widgets of the stage in fixed states, one entry for each case, with sample people and
 * handlers that do nothing. The helpers `banner`, `devices` and `prompt` each set up one widget,
 * so that an entry names only what makes it different.
 */
import type { UserSummary } from '@/features/people/domain/user_summary'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import { GuestDevices } from './guest_buttons'
import type { OnAir } from './guest_media'
import { SeatsView } from './seats_sheet'
import { StageCallBannerView } from './stage_call_banner'
import { StageInvitationView } from './stage_call_card'

const { ilya, long, mira } = people
const nothing = async () => {}
const seats = {
  acceptAsk: nothing,
  declineAsk: nothing,
  takeOff: nothing,
  cancelInvitation: nothing,
  setClosed: nothing,
}
const nobody = { guests: [], asks: [], invites: [], closed: false }

const banner = (host: UserSummary, title: string) => (
  <Phone height={160}>
    <StageCallBannerView
      invitation={{ streamId: 's', host, title, expiresIn: 1 }}
      open={nothing}
      openHost={nothing}
      dismiss={nothing}
    />
  </Phone>
)

/**
 * The state from which `devices` starts. With `{ isMuted: true, cameraOn: false }` laid over it
 * `microphoneOn` stays true: the guest wants to be heard, and the host has muted them.
 */
const onAir = { microphoneOn: true, isMuted: false, cameraOn: true, isCameraTurning: false }
const devices = (how: Partial<OnAir>) => (
  <GuestDevices
    {...{ ...onAir, ...how }}
    guest={{ toggleMicrophone: nothing, toggleCamera: nothing, flipCamera: nothing }}
  />
)

const prompt = (hostName: string) => (
  <Phone height={220}>
    <div style={{ width: 284, padding: 12 }}>
      <StageInvitationView hostName={hostName} accept={nothing} decline={nothing} />
    </div>
  </Phone>
)

/**
 * In the full panel the same two people stand in several lists. The copies get the ids `a` and
 * `b`, so that no two entries of the panel share an id, while the long name still fills a row
 * among the asks and the invitations.
 */
export default {
  'an invitation anywhere': banner(mira, 'Evening songs'),
  'of a long name': banner(
    long,
    'Отвечаю на вопросы о том, как всё начиналось, и почему это никогда не кончится',
  ),
  'without a title': banner(ilya, ''),
  'an invitation in the stream': prompt(mira.displayName),
  'there, of a long name': prompt(long.displayName),
  'what a guest sends': devices({}),
  'muted by the host': devices({ isMuted: true, cameraOn: false }),
  'a camera on its way': devices({ microphoneOn: false, isCameraTurning: true }),
  'nobody asks': (
    <Phone height={420}>
      <SeatsView stage={nobody} seats={seats} invite={nothing} />
    </Phone>
  ),
  'a full panel': (
    <Phone height={720}>
      <SeatsView
        stage={{
          guests: [ilya],
          asks: [long, { ...ilya, id: 'a' }],
          invites: [{ ...long, id: 'b' }],
          closed: true,
        }}
        seats={seats}
        invite={nothing}
      />
    </Phone>
  ),
} satisfies Gallery
