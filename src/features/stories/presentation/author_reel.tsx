/*
 * Shows one member's stories in turn and decides which of them is on the screen. The watched list
 * first loses the stories that have run out; then the remembered place is looked up in it on each
 * render, so a deleted or expired story gives way without a step being taken. Steps from the
 * surface and the end of a story's playback go through one function, which moves within the list
 * or hands over to the parent at either end. The next story is mounted beside the current one, and
 * one ref links the progress bar to the media that plays.
 */
import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react'
import { Button, Spinner } from '@/app/widgets/button/button'
import { userFacingMessage } from '@/core/errors/user_facing_error'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { playbackFocusProvider } from '@/features/media/playback/playback_focus'
import { useWatch } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import { after } from '@/platform/timers'
import type { Story } from '../domain/story'
import styles from './author_reel.module.css'
import { authorStoriesProvider } from './author_stories'
import { storyActionsProvider } from './story_actions'
import { StoryFooter } from './story_footer'
import { StoryHeader } from './story_header'
import { StoryMedia } from './story_media'
import { StorySurface } from './story_surface'

const reelTexts = texts({
  en: { gone: 'The story is no longer there', close: 'Close' },
  ru: { gone: 'Этой истории больше нет', close: 'Закрыть' },
})

interface AuthorReelProps {
  authorId: string
  /** The one to begin with; else it is the first that the member has not seen. */
  storyId: string | undefined
  /** Its neighbours load, and wait. */
  isActive: boolean
  onEnd: () => void
  /** False: nothing comes before, so the first story starts again. */
  onStart: () => boolean
  /**
   * Called only while the reel is active, when no particular story was asked for and the list has
   * none left.
   */
  onEmpty: () => void
  onClose: () => void
}

/** The stories of one member, one after the other. */
export function AuthorReel({ authorId, storyId, isActive, ...on }: AuthorReelProps) {
  const t = useTexts(reelTexts)
  const l10n = useLocalizations()
  const { value, error } = useWatch(authorStoriesProvider(authorId))
  const stories = useLasting(value)
  const actions = useWatch(storyActionsProvider)
  const { isCurrent } = useLife()
  const hasFocus = useWatch(playbackFocusProvider)
  const [isTouched, setIsTouched] = useState(false)
  const [isTyping, setIsTyping] = useState(false)
  const bar = useRef<HTMLElement>(null)
  const stage = useRef<HTMLDivElement>(null)

  // It is found by its id; where that has gone, what came after it has taken its place.
  const [place, setPlace] = useState<{ id: string; index: number; round: number }>()
  // The index is kept beside the id so that it can stand in once the id is no longer in the list.
  const goTo = (index: number) => setPlace({ id: stories![index]!.id, index, round: 0 })
  // Setting state during a render is fine here because the guard lets it happen once; React then
  // renders again at once. A requested story that isn't in the list sets no place, so a later list
  // that has it can still open it.
  if (stories && !place) {
    // With seen, seen, unseen this gives 2. When all are seen it gives -1, and the reel begins at
    // 0.
    const index = stories.findIndex(each => (storyId === undefined ? !each.seen : each.id === storyId))
    if (index >= 0) goTo(index)
    else if (storyId === undefined && stories.length > 0) goTo(0)
  }
  const found = stories?.findIndex(({ id }) => id === place?.id) ?? -1
  // If the story at 1 of four goes, 1 is now the one that followed it. If the one at 3 goes, three
  // are left and the minimum of 3 and 2 gives the new last one. An empty list gives -1, and so no
  // story.
  const index = found >= 0 ? found : Math.min(place?.index ?? 0, (stories?.length ?? 0) - 1)
  const story = place && stories?.[index]

  const isEmpty = stories?.length === 0 && storyId === undefined
  // An effect event keeps the callback out of the dependencies, so a parent that passes a new
  // function on each render isn't told again.
  const tellEmpty = useEffectEvent(on.onEmpty)
  useEffect(() => {
    if (isActive && isEmpty) tellEmpty()
  }, [isActive, isEmpty])

  // Hooks must stay above this return, since React needs the same ones in the same order on each
  // render.
  if (!story)
    return (
      <div className={styles.middle}>
        {stories && !isEmpty ? (
          <p>{t.gone}</p>
        ) : error !== undefined && !stories ? (
          <p>{userFacingMessage(l10n, error)}</p>
        ) : (
          <Spinner size={36} stroke={3} />
        )}
        {(error !== undefined || stories) && !isEmpty && (
          <Button kind="text" onClick={on.onClose}>
            {t.close}
          </Button>
        )}
      </div>
    )

  // Stepping back from the first story looks up -1, finds nothing and asks the parent. If that has
  // nothing before it either, the higher round changes the key of the media, which is mounted anew
  // and so begins again.
  const step = (by: number) => {
    if (stories[index + by]) goTo(index + by)
    else if (by > 0) on.onEnd()
    else if (!on.onStart()) setPlace({ ...place, round: place.round + 1 })
  }
  const isPlaying = isActive && isCurrent && hasFocus && !isTouched && !isTyping
  // The second argument says whether the author now has nothing unseen. The current story is let
  // through by its id, because its copy in this list still says unseen: seen, current, seen gives
  // true.
  const seen = () => {
    if (!story.seen)
      actions.markSeen(
        story,
        stories.every(each => each.seen || each.id === story.id),
      )
  }
  // The height must be measured before the state changes, while the old layout still stands.
  // Clearing it gives the size back to the stylesheet.
  const type = (isTyping: boolean) => {
    // The keyboard takes half of the page, but the picture stays as large as it is.
    const box = stage.current
    if (box) box.style.height = isTyping ? `${box.clientHeight}px` : ''
    setIsTyping(isTyping)
  }
  return (
    <div className={styles.reel} data-typing={isTyping || undefined}>
      <div ref={stage} className={styles.stage}>
        {stories.slice(index, index + 2).map(each => (
          <StoryMedia
            key={`${each.id} ${each === story ? place.round : 0}`}
            story={each}
            bar={each === story && isActive ? bar : undefined}
            isPlaying={isPlaying}
            onSeen={seen}
            onEnd={() => step(1)}
          />
        ))}
      </div>
      {isActive && <StorySurface onStep={step} onHold={setIsTouched} onClose={on.onClose} />}
      <div className={styles.top}>
        <Progress count={stories.length} index={index} bar={bar} />
        <StoryHeader story={story} onClose={on.onClose} />
      </div>
      {story.caption && <p className={styles.caption}>{story.caption}</p>}
      <StoryFooter key={story.id} story={story} onTyping={type} />
    </div>
  )
}

interface ProgressProps {
  count: number
  index: number
  bar: RefObject<HTMLElement | null>
}

const progressTexts = texts({
  en: { place: (n: number, count: number) => `Story ${n} of ${count}` },
  ru: { place: (n, count) => `История ${n} из ${count}` },
})

/** The bar of the story that plays is moved by its clock. */
function Progress({ count, index, bar }: ProgressProps) {
  const t = useTexts(progressTexts)
  // The key changes when a bar becomes the current one or stops being it, so React makes a new
  // element and nothing the clock has set on the old one stays behind. With four stories and index
  // 1, bar 0 is full, bar 1 gets the ref, and the last two have neither.
  return (
    <div className={styles.progress} role="img" aria-label={t.place(index + 1, count)}>
      {Array.from({ length: count }, (_, i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: each is a place
        <span key={`${i} ${i === index}`}>
          <i ref={i === index ? bar : undefined} data-full={i < index || undefined} />
        </span>
      ))}
    </div>
  )
}

/** A story that runs out while somebody looks leaves at that moment. */
function useLasting(stories: readonly Story[] | undefined) {
  const [now, setNow] = useState(Date.now)
  const lasting = stories?.filter(({ expiresAt }) => expiresAt.getTime() > now)
  // Without stories this is Infinity, for which no timer is set.
  const next = Math.min(...(lasting ?? []).map(({ expiresAt }) => expiresAt.getTime()))
  // When the timer fires, the new time filters out the story that has run out, the next expiry
  // becomes the earliest, and the effect sets a timer for that one.
  useEffect(
    () => (Number.isFinite(next) ? after(next - Date.now(), () => setNow(Date.now())) : undefined),
    [next],
  )
  return lasting
}
