/*
 * Shows the chosen photos and videos as a strip of pages, with a counter and buttons below for the
 * one in view. The strip reports each turn, the id of that item is kept as state, and its position
 * is worked out from the id on every render. When items come or go, a layout effect brings the
 * strip's scroll position and the kept id together again. Without items, a single button to add
 * some takes the place of it all.
 */
import { ImagePlus, Pencil, Plus, Video } from 'lucide-react'
import { useLayoutEffect, useRef, useState } from 'react'
import { Spinner } from '@/app/widgets/button/button'
import { IconButton } from '@/app/widgets/button/icon_button'
import { PageStrip } from '@/app/widgets/layout/page_strip'
import { useHandler } from '@/core/errors/react'
import { CloseIcon } from '@/core/icons/action_icons'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { formatMinutesSeconds } from '@/core/l10n/time_formats'
import { LocalMediaImage } from '@/features/media/presentation/local_media_image'
import type { ComposerItem } from '@/features/media/presentation/media_composer'
import { MediaBadge } from '@/features/media/presentation/media_marks'
import { isRestOfDoubleTap } from '@/platform/touch/double_tap'
import styles from './composer_media.module.css'

const mediaTexts = texts({
  en: {
    empty: 'Add photos or videos',
    add: 'Add',
    edit: 'Edit',
    remove: 'Remove',
    preparing: 'Preparing…',
    photo: 'Photo',
    video: 'Video',
    all: 'Photos and videos',
    uploading: 'Uploading',
  },
  ru: {
    empty: 'Добавить фото или видео',
    add: 'Добавить',
    edit: 'Изменить',
    remove: 'Убрать',
    preparing: 'Подготовка…',
    photo: 'Фото',
    video: 'Видео',
    all: 'Фото и видео',
    uploading: 'Загружается',
  },
})

interface ComposerMediaProps {
  /**
   * Their order is the order of the pages.
   */
  items: readonly ComposerItem[]
  /** Null when there is no room for more, or the post is being published. */
  add: (() => unknown) | null
  /**
   * Null takes away the pencil and the click on the picture. An item that isn't editable loses
   * both as well.
   */
  edit: ((id: number) => unknown) | null
  /**
   * Null hides the cross on each page.
   */
  remove: ((id: number) => void) | null
}

/** The photos and videos of a post to be: one in view, the others to its right. */
export function ComposerMedia({ items, add, edit, remove }: ComposerMediaProps) {
  const t = useTexts(mediaTexts)
  const begin = useHandler(add ?? undefined)
  const pages = useRef<HTMLDivElement>(null)
  // The id is kept and not the position, because a position would point to another picture once an
  // earlier one is removed.
  const [shownId, setShownId] = useState<number>()
  // `findIndex` gives -1 before the first turn and for a removed item. Both count as the first
  // page.
  const place = Math.max(
    0,
    items.findIndex(({ id }) => id === shownId),
  )
  // A string compares by value, so a new array with the same ids, as when only the progress of an
  // upload changes, doesn't run the effect and pull the strip from under a finger.
  const ids = items.map(({ id }) => id).join(' ')
  // biome-ignore lint/correctness/useExhaustiveDependencies: what was in view stays there when others come and go.
  useLayoutEffect(() => {
    // The strip isn't rendered while there are no items, and then there is nothing to scroll.
    const { current } = pages
    if (!current) return
    // This happens before the browser paints, so no jump is seen. With pages 400 wide and the
    // third in view, `scrollLeft` is 800. When the first item goes, `place` becomes 1 and the
    // strip moves to 400, where the same picture now lies.
    if (items.some(({ id }) => id === shownId)) current.scrollLeft = place * current.clientWidth
    // The picture in view was removed, and another one has taken its place.
    else setShownId(items[Math.round(current.scrollLeft / current.clientWidth)]?.id)
  }, [ids])

  // This return has to stay below the hooks, which React needs in the same order on every render,
  // with items or without.
  if (items.length === 0)
    return (
      <button type="button" className={styles.empty} disabled={!begin} onClick={begin}>
        <ImagePlus size={36} aria-hidden="true" />
        {t.empty}
      </button>
    )
  return (
    <>
      <div className={styles.pages}>
        <PageStrip ref={pages} label={t.all} onTurned={page => setShownId(items[page]?.id)}>
          {items.map(item => (
            <div key={item.id} className={styles.page}>
              {/* biome-ignore lint/a11y/useKeyWithClickEvents lint/a11y/noStaticElementInteractions: the pencil does the same */}
              <div
                className={styles.whole}
                title={edit && item.isEditable ? t.edit : undefined}
                onClick={edit && item.isEditable ? () => edit(item.id) : undefined}
              >
                <Item {...item} />
              </div>
              {remove && (
                <span className={styles.remove}>
                  <IconButton
                    icon={CloseIcon}
                    size={20}
                    label={t.remove}
                    // After the first tap of a double tap, the next picture lies under the finger.
                    onClick={() => isRestOfDoubleTap() || remove(item.id)}
                  />
                </span>
              )}
            </div>
          ))}
        </PageStrip>
      </div>
      <div className={styles.below}>
        <output>
          {place + 1}/{items.length}
        </output>
        <span>
          {edit && items[place]?.isEditable && (
            <IconButton icon={Pencil} label={t.edit} onClick={() => edit(items[place]!.id)} />
          )}
          {add && <IconButton icon={Plus} label={t.add} onClick={add} />}
        </span>
      </div>
    </>
  )
}

/**
 * One item has up to three stages: without media it is being prepared, then it shows its picture
 * with the progress of the upload, and once uploaded the picture alone.
 */
function Item({ media, progress, isUploaded }: ComposerItem) {
  const t = useTexts(mediaTexts)
  if (!media)
    return (
      <div className={styles.preparing}>
        <Spinner size={28} stroke={2} />
        {t.preparing}
      </div>
    )
  // A video of unknown length is labelled as one of zero.
  const { kind, file, thumbnail, durationMs = 0 } = media
  // A video is shown by its thumbnail. If it has none, the video file itself goes to the image
  // widget. Only photos can be zoomed.
  const isVideo = kind === 'video'
  return (
    <>
      <LocalMediaImage
        file={(isVideo && thumbnail) || file}
        alt={isVideo ? t.video : t.photo}
        isZoomable={!isVideo}
      />
      {isVideo && (
        <span className={styles.duration}>
          <MediaBadge icon={Video} label={formatMinutesSeconds(durationMs)} />
        </span>
      )}
      {!isUploaded && <progress className={styles.progress} aria-label={t.uploading} value={progress} />}
    </>
  )
}
