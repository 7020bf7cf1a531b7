/*
 * Samples of the media widgets for the gallery: each key of the default export names one, and its
 * value is what is drawn. The photo samples share one record, and `box` gives them a height; the
 * voice samples are made from the list in the service's content. `Picked` turns an address into a
 * `LocalFile` first, because `LocalMediaImage` takes a blob with its size, not an address.
 */
import { Video } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import type { Gallery } from '@/gallery/gallery'
import { notes as voices } from '../../../../service/content/index'
import type { AudioAttachment } from '../domain/audio_attachment'
import type { LocalFile } from '../domain/prepared_media'
import type { ImageAttachment } from '../domain/visual_media'
import { LocalMediaImage } from './local_media_image'
import { MediaImage } from './media_image'
import { MediaBadge, MediaCaption } from './media_marks'
import { ReelSoundRow } from './reel_sound_row'
import { VoiceNote } from './voice_note'

/**
 * Both addresses lead to the same file, so the thumbnail sample shows what `isSmall` does, not a
 * smaller file.
 */
const photo: ImageAttachment = {
  kind: 'image',
  id: 'photo',
  url: '/service/content/photos/coffee.webp',
  thumbnailUrl: '/service/content/photos/coffee.webp',
  width: 1080,
  height: 1350,
  blurhash: 'UCKJ_8RP01Mx~3Rj-=V[0ft7nibH-Tj[Nd%M',
}

/**
 * `relative` makes the box the frame for what is placed absolutely in it, such as the words with
 * `inset: 12`.
 */
const box = (picture: ReactNode, height = 280) => (
  <div style={{ height, position: 'relative' }}>{picture}</div>
)

/** As if the member had just picked it. */
function Picked({ address }: { address: string }) {
  const [file, setFile] = useState<LocalFile>()
  // `decode` settles when the picture can be drawn; before that, the canvas could stay empty. The
  // image is in no document, so its `width` and `height` are those of the file itself.
  useEffect(() => {
    const image = new Image()
    image.src = address
    void image.decode().then(async () => {
      const canvas = new OffscreenCanvas(image.width, image.height)
      canvas.getContext('2d')!.drawImage(image, 0, 0)
      setFile({ content: await canvas.convertToBlob(), width: image.width, height: image.height })
    })
  }, [address])
  return file && <LocalMediaImage file={file} alt="Coffee" isZoomable />
}

/**
 * The file name serves twice, as the id and as the end of the address.
 */
const notes = voices.map(
  ({ file, ...note }): AudioAttachment => ({
    kind: 'audio',
    id: file,
    url: `/service/content/${file}`,
    ...note,
  }),
)

export default {
  'voice notes': (
    <div style={{ display: 'grid', gap: 12, padding: 12 }}>
      {notes.map(note => (
        <VoiceNote key={note.id} note={note} />
      ))}
      <VoiceNote note={{ ...notes[0]!, id: 'gone', url: '/media/gone' }} />
    </div>
  ),
  'the sound of a reel': (
    <ReelSoundRow sound={{ id: 'rain', authorName: 'Hana Novák', durationMs: 12_000 }} choose={() => {}} />
  ),
  'a photo': box(<MediaImage media={photo} alt="Coffee" isZoomable />),
  'its thumbnail': box(<MediaImage media={photo} alt="Coffee" isSmall />, 120),
  'a photo that does not come': box(<MediaImage media={{ ...photo, url: '/media/gone' }} alt="Coffee" />),
  'a photo of this phone': box(<Picked address={photo.url} />),
  'words on pictures': box(
    <>
      <MediaImage media={photo} alt="Coffee" />
      <div
        style={{
          position: 'absolute',
          inset: 12,
          display: 'grid',
          gridTemplateColumns: '100%',
          placeItems: 'start end',
        }}
      >
        <MediaBadge label="3" icon={Video} />
        <MediaCaption text="Кофе без сахара, зато с видом" />
        <MediaBadge label="A label that is much too long for its picture, and ends in dots" />
      </div>
    </>,
  ),
} satisfies Gallery
