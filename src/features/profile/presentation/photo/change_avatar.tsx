import { useCallback } from 'react'
import { lateScreen } from '@/app/widgets/screen/screen'
import { useUserActions } from '@/core/errors/react'
import { mediaCompressorProvider } from '@/features/media/data/media_compressor'
import { type PhotoSource, pickPhoto } from '@/features/media/data/media_picker'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import type { PhotoCrop } from '@/platform/photos/photo_edit'
import { avatarProvider } from './avatar'

const AvatarCropScreen = lateScreen(() => import('./avatar_crop_screen'))

/** Lets the member pick a photo and frame the face, and makes it the one that everybody sees. */
export function useChangeAvatar() {
  const { nav, page: profile } = usePage()
  const avatar = useWatch(avatarProvider)
  const compressor = useWatch(mediaCompressorProvider)
  const { runUserAction } = useUserActions()
  return useCallback(
    (source: PhotoSource) =>
      runUserAction(async () => {
        const file = await pickPhoto(source)
        if (!file) return
        const opening = compressor.openPhoto(file)
        // The next screen shows a failure, but may still be loading: until then it must not count as unhandled.
        opening.catch(() => {})
        const crop = await nav.open<PhotoCrop>(
          'fullscreen',
          page => <AvatarCropScreen opening={opening} close={crop => nav.close(page, crop)} />,
          profile,
        )
        const photo = await opening
        try {
          if (crop) await avatar.change(photo, crop)
        } finally {
          photo.close()
        }
      }),
    [nav, profile, avatar, compressor, runUserAction],
  )
}
