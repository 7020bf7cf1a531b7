/*
 * Lets the member place a photo within a circle and hands back the chosen piece. The screen waits
 * for a photo that is still being opened, shows a spinner meanwhile, and closes without a crop if
 * the opening fails. One zoom object links the gestures on the photo with the "Done" button.
 */
import { useEffect, useState } from 'react'
import { Button, Spinner } from '@/app/widgets/button/button'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { Zoom } from '@/app/widgets/zoom_view/zoom'
import { ZoomView } from '@/app/widgets/zoom_view/zoom_view'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useLocalAddress } from '@/features/media/presentation/use_local_address'
import type { PhotoCrop } from '@/platform/photos/photo_edit'
import type { OpenedPhoto } from '@/platform/photos/photos'
import styles from './avatar_crop_screen.module.css'

const cropTexts = texts({
  en: {
    done: 'Done',
    photo: 'Your photo',
    hint: 'Move and zoom the photo so your face is in the circle',
  },
  ru: {
    done: 'Готово',
    photo: 'Ваше фото',
    hint: 'Сдвиньте и увеличьте фото, чтобы лицо было в круге',
  },
})

interface AvatarCropScreenProps {
  /**
   * Has to stay the same promise between renders: the effect below depends on it and subscribes
   * again for a new one.
   */
  opening: Promise<OpenedPhoto>
  /**
   * Called without a crop when the photo could not be opened, so the caller must handle both
   * cases.
   */
  close: (crop?: PhotoCrop) => void
}

export default function AvatarCropScreen({ opening, close }: AvatarCropScreenProps) {
  const [photo, setPhoto] = useState<ShownPhoto>()
  useEffect(() => {
    opening.then(setPhoto, () => close())
  }, [opening, close])
  return <AvatarCropView photo={photo} done={close} />
}

type ShownPhoto = Pick<OpenedPhoto, 'preview' | 'size'>

interface AvatarCropViewProps {
  /** Absent while the photo is being opened. */
  photo: ShownPhoto | undefined
  done: (crop: PhotoCrop) => void
}

export function AvatarCropView({ photo, done }: AvatarCropViewProps) {
  const t = useTexts(cropTexts)
  // Made once and kept for the life of the view. A new object on each render would lose the
  // member's position, which "Done" reads from `zoom.piece`.
  const [zoom] = useState(() => new Zoom(5))
  return (
    <div className={styles.screen}>
      <TopBar>
        <Button compact disabled={!photo} onClick={() => done(zoom.piece)}>
          {t.done}
        </Button>
      </TopBar>
      <div className={styles.area}>
        <div className={styles.square}>
          {photo ? <Photo photo={photo} zoom={zoom} /> : <Spinner size={32} stroke={3} />}
          <i className={styles.circle} />
        </div>
      </div>
      <p className={styles.hint}>{t.hint}</p>
    </div>
  )
}

function Photo({ photo: { preview, size }, zoom }: { photo: ShownPhoto; zoom: Zoom }) {
  const t = useTexts(cropTexts)
  // The image is left out until there is an address for the preview, while the zoom area already
  // has its proportions from `size`: 4000 by 3000 gives about 1.33.
  const address = useLocalAddress(preview)
  return (
    <ZoomView zoom={zoom} label={t.photo} aspect={size.width / size.height} covers>
      {address && <img src={address} alt="" decoding="sync" />}
    </ZoomView>
  )
}
