import { Camera, Images, Send, Video } from 'lucide-react'
import { useEffect } from 'react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { UnsavedChangesGuard } from '@/app/widgets/dialogs/unsaved_changes_guard'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { ScrollBody } from '@/app/widgets/layout/scroll_body'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { countedTexts } from '@/core/l10n/counted_texts'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { type PickedMedia, pickMedia, recordVideo, takePhoto } from '@/features/media/data/media_picker'
import { canPublish, keepsMedia, type MediaComposer } from '@/features/media/presentation/media_composer'
import { useMediaEditor } from '@/features/media/presentation/media_editor'
import { composerScreen } from '@/features/media/presentation/opened_composer'
import { WaitingMedia } from '@/features/media/presentation/waiting_media'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { postLimitsProvider } from '../domain/post_limits'
import { ComposerMedia } from './composer_media'
import { newPostProvider } from './new_post'
import styles from './post_composer_screen.module.css'
import { PostWordsForm, usePostWords } from './post_words_form'

const composerTexts = texts({
  en: {
    share: 'Share',
    add: 'Add photos or videos',
    gallery: 'Gallery',
    photo: 'Take a photo',
    video: 'Record a video',
  },
  ru: {
    share: 'Опубликовать',
    add: 'Добавить фото или видео',
    gallery: 'Галерея',
    photo: 'Снять фото',
    video: 'Снять видео',
  },
})

/** A new post. Its pictures are uploaded while the member writes. */
function PostComposer() {
  const t = useTexts(composerTexts)
  const { nav, page } = usePage()
  const provider = newPostProvider(page.id)
  const state = useWatch(provider)
  const composer = useOperations(provider)
  const { fields, isDirty, finish } = usePostWords(composer.found)
  const add = useAdding(composer, typeof page.extra === 'string' ? page.extra : undefined)
  const { items, isPublishing, isPublished } = state

  const mayBeLost = (!keepsMedia(state) || isDirty) && !isPublishing && !isPublished

  const share = async () => {
    const words = finish()
    if (words) await composer.publish(words)
  }
  useEffect(() => {
    if (isPublished) nav.close(page)
  }, [isPublished, nav, page])
  return (
    <>
      <TopBar>
        <IconButton
          icon={Send}
          label={t.share}
          busy={isPublishing}
          disabled={!canPublish(state)}
          onClick={share}
        />
      </TopBar>
      <UnsavedChangesGuard isDirty={mayBeLost} />
      <ScrollBody>
        <WaitingMedia state={state} composer={composer} isEmpty={items.length === 0 && !isDirty} />
        <div className={styles.media}>
          <ComposerMedia
            items={items}
            add={composer.room > 0 ? add : null}
            edit={isPublishing ? null : id => composer.edit(id)}
            remove={isPublishing ? null : id => composer.remove(id)}
          />
        </div>
        <PostWordsForm fields={fields} disabled={isPublishing} lines={[2, 6]} countFrom={0.8} />
      </ScrollBody>
    </>
  )
}

/** Asks where the pictures come from, and hands them in. */
function useAdding(composer: Pick<MediaComposer, 'add' | 'room'>, reelSoundId: string | undefined) {
  const t = useTexts(composerTexts)
  const counted = useTexts(countedTexts)
  const { maxVideoMs } = useWatch(postLimitsProvider)
  const openMediaEditor = useMediaEditor()
  const { showActionSheet } = useDialogs()
  return async () => {
    const pick = await showActionSheet<() => Promise<readonly PickedMedia[]>>(t.add, [
      { icon: Images, label: t.gallery, value: () => pickMedia(composer.room) },
      { icon: Camera, label: t.photo, value: takePhoto },
      {
        icon: Video,
        label: t.video,
        subtitle: counted.upToSeconds(Math.floor(maxVideoMs / 1000)),
        value: recordVideo,
      },
    ])
    const picked = (await pick?.()) ?? []
    composer.add(
      picked.map(media => options => openMediaEditor(media, { ...options, maxVideoMs, reelSoundId })),
    )
  }
}

export default composerScreen(newPostProvider, PostComposer)
