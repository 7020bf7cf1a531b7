/*
 * Lets a member choose or take pictures, edit them, write the words and publish, on a page that
 * closes once the post is out. The pictures and the publishing state belong to the provider for
 * this page; the screen watches that state and changes it through `composer`. The words stay with
 * the form until sharing or keeping reads them. useAdding leads from the action sheet to the
 * picker and hands the composer one function for each picture, which opens the editor when called.
 */
import { Camera, Images, Send, Video } from 'lucide-react'
import { useEffect, useRef } from 'react'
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
import { prefersStillness } from '@/platform/screen/motion'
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
  // Chosen by the page's id, so two open composer pages don't share their pictures.
  const provider = newPostProvider(page.id)
  const state = useWatch(provider)
  const composer = useOperations(provider)
  const { fields, isDirty, written, finish } = usePostWords(composer.found)
  // Null again once the page has gone, which is why showWords checks it inside the frame: the
  // frame may come later than that.
  const body = useRef<HTMLDivElement>(null)
  /** On a small phone, the picture leaves no room for what can be said of it. */
  const showWords = () =>
    requestAnimationFrame(() =>
      body.current?.scrollTo({
        top: body.current.scrollHeight,
        behavior: prefersStillness() ? 'instant' : 'smooth',
      }),
    )
  // Only a string in `page.extra` counts as the sound's id; it goes on to the editor of each
  // picture.
  const add = useAdding(composer, showWords, typeof page.extra === 'string' ? page.extra : undefined)
  const { items, isPublishing, isPublished } = state

  // Leaving costs something when the words were changed or the media isn't kept. `isPublished` has
  // to switch this off as well: publishing is over by then, but the form may still be dirty when
  // the effect below closes the page.
  const mayBeLost = (!keepsMedia(state) || isDirty) && !isPublishing && !isPublished

  // When finish() gives nothing, the composer isn't touched. The result of publish isn't read
  // here, because success arrives as `isPublished` in the state.
  const share = async () => {
    const words = finish()
    if (words) await composer.publish(words)
  }
  // Hangs on the state and not on the end of `share`, so the page also closes if it finds the post
  // already published when it mounts.
  useEffect(() => {
    if (isPublished) nav.close(page)
  }, [isPublished, nav, page])
  // ComposerMedia gets null in place of a function for what can't be done now: adding without
  // room, editing and removing while publishing.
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
      <UnsavedChangesGuard
        isDirty={mayBeLost}
        keep={() => composer.keep(written())}
        whole={composer.prepared}
      />
      <ScrollBody ref={body}>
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

/** Asks where the pictures come from, and hands them in. `edited`: called after each visit to the editor. */
function useAdding(
  composer: Pick<MediaComposer, 'add' | 'room'>,
  edited: () => void,
  reelSoundId: string | undefined,
) {
  const t = useTexts(composerTexts)
  const counted = useTexts(countedTexts)
  const { maxVideoMs } = useWatch(postLimitsProvider)
  const openMediaEditor = useMediaEditor()
  const { showActionSheet } = useDialogs()
  return async () => {
    // Each value is a function, so the chosen source opens only after the sheet has answered, and
    // `room` is read at that moment. The seconds are rounded down so as not to promise more than
    // the limit: 60500 ms is shown as 60.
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
    // Without a choice there is no function to call, and the list is empty.
    const picked = (await pick?.()) ?? []
    composer.add(
      picked.map(media => async options => {
        // The composer's options are spread first, so the limit and the sound given here win over
        // any of the same name.
        const made = await openMediaEditor(media, { ...options, maxVideoMs, reelSoundId })
        // Scrolls to the words only if the editor gave a result. An empty result is still
        // returned, so the composer learns that nothing was made.
        if (made) edited()
        return made
      }),
    )
  }
}

export default composerScreen(newPostProvider, PostComposer)
