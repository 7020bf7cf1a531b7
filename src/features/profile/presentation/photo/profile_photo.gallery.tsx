/*
 * Sample states of the screens and widgets around a profile photo: adding one while joining,
 * cropping, the own avatar and the full-screen view. Small helpers wrap each view in a phone frame
 * and fill in callbacks that do nothing, so an entry names only what sets it apart. The crop
 * samples first cut a picture to the wanted shape in the browser.
 */
import { type ComponentProps, type ReactNode, useEffect, useState } from 'react'
import { ApiException } from '@/core/network/api_exception'
import type { UserSummary } from '@/features/people/domain/user_summary'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import { AddPhotoView } from './add_photo_screen'
import { AvatarCropView } from './avatar_crop_screen'
import { MyAvatarView } from './my_avatar'
import { ProfilePhotoView } from './profile_photo_screen'

const { mira, ilya, long } = people
const nothing = () => {}

/** The middle of a photo, in this shape. */
function CropOf({ address, aspect }: { address: string; aspect: number }) {
  // Undefined until the canvas is ready, so the crop view is first drawn in its opening state, the
  // same one that has an entry of its own below.
  const [photo, setPhoto] = useState<ComponentProps<typeof AvatarCropView>['photo']>()
  useEffect(() => {
    const image = new Image()
    image.src = address
    void image.decode().then(async () => {
      // The longer side becomes 480 and the other follows the aspect: 3 / 2 gives 480 by 320, and
      // 9 / 16 gives 270 by 480.
      const [width, height] = [Math.min(480, 480 * aspect), Math.min(480, 480 / aspect)]
      const canvas = new OffscreenCanvas(width, height)
      // Half the difference centres the picture. For one 600 wide on a canvas of 480, x is -60, so
      // 60 pixels are cut off on either side; a smaller picture would be left with transparent
      // margins.
      canvas.getContext('2d')!.drawImage(image, (width - image.width) / 2, (height - image.height) / 2)
      setPhoto({ preview: await canvas.convertToBlob(), size: { width, height } })
    })
  }, [address, aspect])
  return <AvatarCropView photo={photo} done={nothing} />
}

/**
 * Without a height the prop is left out altogether, not passed as undefined.
 */
const phone = (screen: ReactNode, height?: number) => <Phone {...(height && { height })}>{screen}</Phone>

/**
 * `me` has the shape of a loaded value: a user, an error or neither, with `busy` beside them.
 */
const adding = (me: { value?: UserSummary; error?: unknown; busy: boolean }, isChanging = false) =>
  phone(<AddPhotoView me={me} isChanging={isChanging} retry={nothing} choose={nothing} leave={nothing} />)

/**
 * Not framed here, because one entry sets three of these side by side in a single phone.
 */
const own = (user: UserSummary, isChanging = false) => (
  <MyAvatarView user={user} isChanging={isChanging} choose={nothing} remove={nothing} />
)

const looking = (member: { value?: UserSummary; error?: unknown; busy: boolean }) =>
  phone(<ProfilePhotoView member={member} retry={nothing} />)

export default {
  'joining, no photo yet': adding({ value: long, busy: false }),
  'joining, the photo is on its way': adding({ value: long, busy: false }, true),
  'joining, with a photo': adding({ value: mira, busy: false }),
  'joining, without a network': adding({ error: new ApiException({}), busy: false }),
  'cropping a wide photo': phone(<CropOf address={mira.avatar.url} aspect={3 / 2} />),
  'cropping a tall photo': phone(<CropOf address={ilya.avatar.url} aspect={9 / 16} />),
  'cropping: the photo is being opened': phone(<AvatarCropView photo={undefined} done={nothing} />),
  'own photo, none, a change on its way': phone(
    <div style={{ display: 'flex', justifyContent: 'space-between', padding: 16 }}>
      {own(mira)}
      {own(long)}
      {own(ilya, true)}
    </div>,
    420,
  ),
  'looking at a photo': looking({ value: mira, busy: false }),
  'a photo that does not come': looking({ value: { ...mira, avatar: { url: '/media/gone' } }, busy: false }),
  'no photo to look at': looking({ value: long, busy: false }),
  'nobody to look at': looking({ error: new ApiException({ statusCode: 404 }), busy: false }),
} satisfies Gallery
