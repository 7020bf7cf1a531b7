/*
 * Lets the member pick one photo or video, write over it and share it. The composer holds the
 * medium and its upload, while the caption and the tagged people live in this component and are
 * handed over as `words` when the story is published or kept. Without an item the sources are
 * shown, with one the draft. The page closes itself once the composer reports that the story is
 * published.
 */
import { useEffect, useState } from 'react'
import { Button } from '@/app/widgets/button/button'
import { UnsavedChangesGuard } from '@/app/widgets/dialogs/unsaved_changes_guard'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { present } from '@/core/json'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { PickedMedia } from '@/features/media/data/media_picker'
import { keepsMedia } from '@/features/media/presentation/media_composer'
import { useMediaEditor } from '@/features/media/presentation/media_editor'
import { composerScreen } from '@/features/media/presentation/opened_composer'
import { WaitingMedia } from '@/features/media/presentation/waiting_media'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { storyLimitsProvider } from '../../domain/story_limits'
import { newStoryProvider } from './new_story'
import { StoryDraft } from './story_draft'
import { StorySources } from './story_sources'

const composerTexts = texts({
  en: {
    change: 'Change',
    changeQuestion: {
      title: 'Choose different media?',
      message: 'Your current image or video edits will be lost.',
      confirm: 'Change',
    },
  },
  ru: {
    change: 'Другое',
    changeQuestion: {
      title: 'Выбрать другое медиа?',
      message: 'Текущие изменения изображения или видео будут потеряны.',
      confirm: 'Другое',
    },
  },
})

/** A new story: one photo or video, which is on its way while the member writes over it. */
function StoryComposer() {
  const t = useTexts(composerTexts)
  const { nav, page } = usePage()
  const { showConfirmDialog } = useDialogs()
  const provider = newStoryProvider(page.id)
  const composer = useOperations(provider)
  const state = useWatch(provider)
  const { items, isPublishing, isPublished } = state
  const { maxVideoMs, captionMax, maxTags } = useWatch(storyLimitsProvider)
  const openMediaEditor = useMediaEditor()
  // What the composer found from before only fills the first render; later edits belong to this
  // state.
  const [caption, setCaption] = useState(composer.found?.caption ?? '')
  const [tagged, setTagged] = useState<readonly UserSummary[]>(composer.found?.tags ?? [])
  const [item] = items

  const { found } = composer
  // The caption is compared trimmed, so a found "Hi" that became "Hi " is not dirty. Found tags
  // are compared by reference, so a new array counts as a change even with the same people in it.
  const isDirty = caption.trim() !== (found?.caption ?? '') || tagged !== (found?.tags ?? tagged)
  // Leaving needs a question only while there is an item that is neither kept unchanged, nor being
  // published, nor published already.
  const mayBeLost = item !== undefined && !(keepsMedia(state) && !isDirty) && !isPublishing && !isPublished

  // Each picked medium becomes a function that opens the editor when the composer calls it.
  // `maxVideoMs` comes last, so it wins over the composer's options.
  const take = (picked: readonly PickedMedia[]) =>
    composer.add(picked.map(media => options => openMediaEditor(media, { ...options, maxVideoMs })))
  const change = async () => {
    if (!(await showConfirmDialog(t.changeQuestion))) return
    // The button that leads here is shown only for an item with media, so there is an item to
    // remove.
    composer.remove(item!.id)
    // Otherwise a story that was refused would come back with the next one.
    await composer.discard()
  }
  const words = present({ caption: caption.trim() || undefined, hashtags: [], tags: tagged })
  const share = () => composer.publish(words)
  // Closing changes the navigation, so it waits for an effect instead of happening during the
  // render.
  useEffect(() => {
    if (isPublished) nav.close(page)
  }, [isPublished, nav, page])
  return (
    <>
      <TopBar>
        {item?.media && !isPublishing && (
          <Button kind="text" compact onClick={change}>
            {t.change}
          </Button>
        )}
      </TopBar>
      <UnsavedChangesGuard isDirty={mayBeLost} keep={() => composer.keep(words)} whole={composer.prepared} />
      <WaitingMedia state={state} composer={composer} isEmpty={!item} />
      {item ? (
        <StoryDraft
          item={item}
          isPublishing={isPublishing}
          {...{ captionMax, maxTags, caption, setCaption, tagged, setTagged }}
          edit={item.isEditable ? () => composer.edit(item.id) : null}
          share={share}
        />
      ) : (
        <StorySources maxVideoMs={maxVideoMs} take={take} />
      )}
    </>
  )
}

export default composerScreen(newStoryProvider, StoryComposer)
