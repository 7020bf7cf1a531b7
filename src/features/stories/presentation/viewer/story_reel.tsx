import {
  type RefObject,
  startTransition,
  useCallback,
  useDeferredValue,
  useEffect,
  useEffectEvent,
  useMemo,
  useRef,
  useState,
} from 'react'
import { userFacingMessage } from '@/core/errors/user_facing_error'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { playbackFocusProvider } from '@/core/lifecycle/playback_focus'
import { useOpened } from '@/core/values/use_opened'
import type { Loaded, Provider } from '@/platform/container/container'
import { useOperations, useWatch } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import type { Story } from '../../domain/story'
import type { authorStoriesProvider } from '../lists/story_lists'
import { storyActionsProvider } from '../story_actions'
import { StoryCommentPreview } from '../talk/story_comment_preview'
import { storyInViewProvider } from '../talk/story_words'
import { NoStory } from './no_story'
import { ReelPlace } from './reel_place'
import { StoryFooter } from './story_footer'
import { StoryHeader } from './story_header'
import { StoryMedia, type StoryPlayer } from './story_media'
import styles from './story_reel.module.css'
import { StorySurface } from './story_surface'

const reelTexts = texts({
  en: {
    gone: 'The story is no longer there',
    place: (n: number, count: number) => `Story ${n} of ${count}`,
  },
  ru: {
    gone: 'История больше недоступна',
    place: (n, count) => `История ${n} из ${count}`,
  },
})

/** Stories that belong together: those of a member today, or of a highlight. */
export interface StoryReel {
  readonly id: string
  readonly stories: Provider<Loaded<readonly Story[]>>
  /** The list from which `stories` come. */
  readonly list: ReturnType<typeof authorStoriesProvider>
  /** Present when the stories are those of a highlight; its title is known to whoever comes from the profile. */
  readonly highlight?: { readonly title?: string }
}

interface StoryReelViewProps {
  reel: StoryReel
  /** The story to begin with. Without it: the first that is new to the member, in a highlight the very first. */
  storyId: string | undefined
  /** False for the reels on either side: they load, and wait. */
  isShown: boolean
  /** The reel still glides to its place. */
  isMoving: boolean
  /** How the member came to this reel: 1 forwards, -1 back. */
  way: number
  /** True as soon as the member has gone on to another reel, even if that is not drawn yet. */
  isLeft: () => boolean
  onEnd: () => void
  /** Goes back from the first story. Returns false when no reel comes before: then the story starts again. */
  onStart: () => boolean
  /** Called when the reel has no stories (any more); `wereSeen`: it had some. Returns false to say so here. */
  onEmpty: (wereSeen: boolean) => boolean
  onClose: () => void
}

/** The stories of one reel, one after the other. */
export function StoryReelView({ reel, storyId, isShown, isMoving, way, ...on }: StoryReelViewProps) {
  const t = useTexts(reelTexts)
  const l10n = useLocalizations()
  const { value: now, error, busy } = useWatch(reel.stories)
  useOpened(useOperations(reel.list), isShown)
  const [isAsked, setIsAsked] = useState(false)
  useEffect(() => setIsAsked(true), [])
  const isNewest = isAsked && !busy
  const actions = useWatch(storyActionsProvider)
  const { isCurrent } = useLife()
  const hasFocus = useWatch(playbackFocusProvider)
  const [isTouched, setIsTouched] = useState(false)
  const [isZoomed, setIsZoomed] = useState(false)
  const [isTyping, setIsTyping] = useState(false)
  /** By keys, the member has gone on from the buttons that play the stories to what surrounds them. */
  const [isAround, setIsAround] = useState(false)
  /** The story that the member has stopped for good. */
  const [pausedId, setPausedId] = useState<string>()
  const [deletingId, setDeletingId] = useState<string>()
  /** The story that has loaded enough to leave the network to its neighbours. */
  const [readyId, setReadyId] = useState<string>()
  const bar = useRef<HTMLElement>(null)
  const stage = useRef<HTMLDivElement>(null)
  const surface = useRef<HTMLDivElement>(null)
  const player = useRef<StoryPlayer>(null)

  const [place, setPlace] = useState(() => ReelPlace.before({ storyId, isHighlight: !!reel.highlight }))
  /** Where the last tap has led. React draws that a moment later, and the next tap must not wait for it. */
  const latest = useRef(place)
  const go = (next: ReelPlace) => {
    latest.current = next
    startTransition(() => setPlace(next))
  }
  const follow = useEffectEvent(() => go(latest.current.among(now, isTyping, isNewest)))
  // biome-ignore lint/correctness/useExhaustiveDependencies: who writes about a story keeps it until they are done
  useEffect(() => follow(), [now, isTyping, isNewest])
  const { stories, index } = place
  const story = stories?.[index]

  const inView = useOperations(storyInViewProvider)
  const storyInView = story?.id
  useEffect(() => {
    if (isShown) inView.show(storyInView)
  }, [isShown, inView, storyInView])

  const isEmpty = stories?.length === 0 && error === undefined
  const [isOver, setIsOver] = useState(false)
  const leaveEmpty = useEffectEvent(() => {
    // Whoever has deleted their last story here need not read that there is none.
    if (place.story?.own) on.onClose()
    else if (storyId === undefined) setIsOver(!on.onEmpty(place.story !== undefined))
  })
  useEffect(() => {
    if (isShown && isCurrent && isEmpty) leaveEmpty()
  }, [isShown, isCurrent, isEmpty])

  const type = useCallback((isTyping: boolean) => {
    // The keyboard takes half of the page, but the picture stays as large as it is.
    const box = stage.current
    if (box) {
      box.style.transition = isTyping ? 'none' : ''
      box.style.height = isTyping ? `${box.clientHeight}px` : ''
    }
    setIsTyping(isTyping)
  }, [])
  // The picture is drawn first, and what surrounds it a moment later.
  const surrounded = useDeferredValue(story)
  const footer = useMemo(
    () =>
      surrounded && (
        <StoryFooter key={surrounded.id} story={surrounded} onTyping={type} onDeleting={setDeletingId} />
      ),
    [surrounded, type],
  )

  const isGone = isOver || (stories && storyId !== undefined)
  if (!story)
    return (
      <NoStory onClose={on.onClose}>
        {error !== undefined ? <p>{userFacingMessage(l10n, error)}</p> : isGone && <p>{t.gone}</p>}
      </NoStory>
    )

  const step = (by: number) => {
    if (on.isLeft()) return
    const next = latest.current.step(by)
    if (next) {
      // A picture that is ready need not wait until all the rest has been drawn.
      const pictures = [...stage.current!.children]
      const picture = pictures[pictured.findIndex(({ id }) => id === next.story?.id)]
      if (picture) for (const each of pictures) each.toggleAttribute('data-waiting', each !== picture)
      go(next)
    } else if (by > 0) on.onEnd()
    else if (!on.onStart()) go(latest.current.again())
  }
  /** False as soon as the member has gone on, even if the next story is not drawn yet. */
  const isWatched = () => latest.current.story?.id === story.id
  const isPaused = pausedId === story.id
  const isHeld =
    isMoving || isTouched || isZoomed || isTyping || isAround || isPaused || deletingId === story.id
  const isPlaying = isShown && isCurrent && hasFocus && !isHeld
  const seen = () => {
    if (!story.seen && isWatched()) actions.markSeen(story)
  }
  const isReady = isShown && readyId === story.id
  // The stories one tap away load, too, but never delay the one that is to be seen.
  const pictured = stories
    .slice(Math.max(0, index - 1), index + 2)
    .filter(each => each === story || isReady || each.id === readyId)
  const whereabouts = t.place(index + 1, stories.length)
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only to know whether somebody uses keys, or a finger again
    <div
      className={styles.reel}
      data-typing={isTyping || undefined}
      onKeyUp={({ key, target }) => key === 'Tab' && setIsAround(!surface.current?.contains(target as Node))}
      // Whoever has sent an answer has left its field for nothing else: the story goes on.
      onBlur={({ target, relatedTarget }) => !relatedTarget && target.matches('input') && setIsAround(false)}
      onPointerDownCapture={() => setIsAround(false)}
    >
      <div ref={stage} className={styles.stage}>
        {pictured.map(each => (
          <StoryMedia
            key={each.id}
            story={each}
            round={place.round}
            place={Math.sign(stories.indexOf(each) - index)}
            {...(each === story && isShown && { bar, surface, player })}
            isPlaying={isPlaying}
            onReady={() => setReadyId(each.id)}
            onSeen={seen}
            onEnd={() => isWatched() && step(1)}
            onZoomed={setIsZoomed}
          />
        ))}
      </div>
      {isShown && (
        <StorySurface
          ref={surface}
          player={player}
          way={way}
          isPaused={isPaused}
          onPause={isPaused => setPausedId(isPaused ? story.id : undefined)}
          onStep={step}
          // The finger that lets go may have swiped to another story, which is more urgent than to play this one.
          onHold={isHeld => (isHeld ? setIsTouched(true) : startTransition(() => setIsTouched(false)))}
          onClose={on.onClose}
        />
      )}
      {isTyping && <StopTyping />}
      <div className={styles.top}>
        <Progress label={whereabouts} place={place} bar={bar} />
        <StoryHeader
          story={story}
          title={reel.highlight?.title}
          spoken={isShown ? whereabouts : undefined}
          onClose={on.onClose}
        />
        {isReady && <StoryCommentPreview key={story.id} storyId={story.id} isPlaying={isPlaying} />}
      </div>
      {story.caption && (
        <div className={styles.words}>
          <p className={styles.caption}>{story.caption}</p>
        </div>
      )}
      {footer}
    </div>
  )
}

/** Lies over the story while its answer is typed: a touch there only closes the keyboard. */
function StopTyping() {
  return (
    <button
      type="button"
      className={styles.stage}
      aria-hidden="true"
      tabIndex={-1}
      // Focus on press would close the keyboard and remove this button, and the click would hit what lies below.
      onPointerDown={event => event.preventDefault()}
      onClick={({ currentTarget }) => currentTarget.focus()}
    />
  )
}

interface ProgressProps {
  label: string
  place: ReelPlace
  bar: RefObject<HTMLElement | null>
}

/** One bar for each story. The clock moves that of the current story, which gets a new element for it. */
function Progress({ label, place: { stories, story, index }, bar }: ProgressProps) {
  return (
    <div className={styles.progress} role="img" aria-label={label}>
      {stories?.map((each, i) => (
        <span key={each === story ? `${each.id}, now` : each.id}>
          <i ref={each === story ? bar : undefined} data-full={i < index || undefined} />
        </span>
      ))}
    </div>
  )
}
