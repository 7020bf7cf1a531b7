/*
 * Shows a chosen photo under a circle, lets the member move and zoom it, and hands back the region
 * that was picked. The outer component waits for the bitmap and passes it down; the inner one
 * draws the screen with a spinner until then. One Zoom object links the parts: ZoomView is given
 * it to work on, and the Done button reads its region at the moment of the tap.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { Button, Spinner } from '@/app/widgets/button/button'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { Zoom } from '@/app/widgets/zoom_view/zoom'
import { ZoomView } from '@/app/widgets/zoom_view/zoom_view'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { PhotoCrop } from '@/platform/photos/photos'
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

/** Of what is moved about on the screen, in pixels of its shorter side: sharp also from nearer. */
const sharpness = 1620

interface AvatarCropScreenProps {
  opening: Promise<ImageBitmap>
  close: (crop?: PhotoCrop) => void
}

export default function AvatarCropScreen({ opening, close }: AvatarCropScreenProps) {
  const [photo, setPhoto] = useState<ImageBitmap>()
  useEffect(() => {
    // A photo that fails to open closes the screen without a crop, so the caller gets undefined
    // and no error.
    opening.then(setPhoto, () => close())
  }, [opening, close])
  return <AvatarCropView photo={photo} done={close} />
}

interface AvatarCropViewProps {
  /** Absent while it is being opened. */
  photo: ImageBitmap | undefined
  done: (crop: PhotoCrop) => void
}

export function AvatarCropView({ photo, done }: AvatarCropViewProps) {
  const t = useTexts(cropTexts)
  // Made once and kept through all renders. A new Zoom at each render would forget how the photo
  // was moved.
  const [zoom] = useState(() => new Zoom(5))
  return (
    <div className={styles.screen}>
      <TopBar>
        <Button compact disabled={!photo} onClick={() => done(zoom.region)}>
          {t.done}
        </Button>
      </TopBar>
      <div className={styles.area}>
        <div className={styles.square}>
          {photo ? (
            <ZoomView zoom={zoom} label={t.photo} aspect={photo.width / photo.height} covers>
              <Photo photo={photo} />
            </ZoomView>
          ) : (
            <Spinner size={32} stroke={3} />
          )}
          <i className={styles.circle} />
        </div>
      </div>
      <p className={styles.hint}>{t.hint}</p>
    </div>
  )
}

function Photo({ photo }: { photo: ImageBitmap }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  useLayoutEffect(() => {
    // Brings the shorter side down to sharpness and never enlarges. A photo of 4000 by 3000 gets
    // 1620 / 3000 = 0.54 and is drawn as 2160 by 1620; one of 1200 by 900 keeps its size.
    const scale = Math.min(1, sharpness / Math.min(photo.width, photo.height))
    const [width, height] = [Math.round(photo.width * scale), Math.round(photo.height * scale)]
    // Setting the size empties a canvas, so it has to come before the drawing.
    Object.assign(canvas.current!, { width, height })
    canvas.current!.getContext('2d')!.drawImage(photo, 0, 0, width, height)
  }, [photo])
  return <canvas ref={canvas} />
}
