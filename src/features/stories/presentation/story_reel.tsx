import { X } from 'lucide-react'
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
import { Button, Spinner } from '@/app/widgets/button/button'
import { IconButton } from '@/app/widgets/button/icon_button'
import { userFacingMessage } from '@/core/errors/user_facing_error'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { playbackFocusProvider } from '@/features/media/playback/playback_focus'
import { useWatch } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import type { Story } from '../domain/story'
import { storyActionsProvider } from './story_actions'
import { StoryFooter } from './story_footer'
import { StoryHeader } from './story_header'
import { StoryMedia, type StoryPlayer } from './story_media'
import styles from './story_reel.module.css'
import { StoryRemarks } from './story_remarks'
import { StorySurface } from './story_surface'
import type { Reel } from './story_viewer'

const reelTexts = texts({
  en: {
    gone: 'The story is no longer there',
    close: 'Close',
    place: (n: number, count: number) => `Story ${n} of ${count}`,
  },
  ru: {
    gone: 'История больше недоступна',
    close: 'Закрыть',
    place: (n, count) => `История ${n} из ${count}`,
  },
})

interface Place {
  id: string
  isOwn: boolean
  index: number
  /** How often it has begun again. */
  round: number
}

interface StoryReelProps {
  reel: Reel
  /** The one to begin with. Else it is the first that is new to the member, and of a highlight just the first. */
  storyId: string | undefined
  /** Its neighbours load, and wait. */
  isShown: boolean
  /** It is still on its way. */
  isMoving: boolean
  /** How the member came to it: 1 on, -1 back. */
  way: number
  onEnd: () => void
  /** False: nothing comes before, so the first story starts again. */
  onStart: () => boolean
  onEmpty: () => void
  onClose: () => void
}

/** The stories of one reel, one after the other. */
export function StoryReel({ reel, storyId, isShown, isMoving, way, ...on }: StoryReelProps) {
  const t = useTexts(reelTexts)
  const l10n = useLocalizations()
  const { value: stories, error } = useWatch(reel.stories)
  const actions = useWatch(storyActionsProvider)
  const { isCurrent } = useLife()
  const hasFocus = useWatch(playbackFocusProvider)
  const [isTouched, setIsTouched] = useState(false)
  const [isZoomed, setIsZoomed] = useState(false)
  const [isTyping, setIsTyping] = useState(false)
  /** The story that the member has stopped for good. */
  const [pausedId, setPausedId] = useState<string>()
  /** The story that needs nothing more from the line. */
  const [readyId, setReadyId] = useState<string>()
  const bar = useRef<HTMLElement>(null)
  const stage = useRef<HTMLDivElement>(null)
  const surface = useRef<HTMLDivElement>(null)
  const player = useRef<StoryPlayer>(null)

  // It is found by its id; where that has gone, what came after it has taken its place.
  const [place, setPlace] = useState<Place>()
  /** Where the last tap has led: what is drawn follows a moment later. */
  const wanted = useRef<Place>(undefined)
  const placeOf = (index: number): Place => {
    const { id, own } = stories![index]!
    return { id, isOwn: own !== undefined, index, round: 0 }
  }
  const indexOf = (place: Place | undefined) => {
    const found = stories?.findIndex(({ id }) => id === place?.id) ?? -1
    return found >= 0 ? found : Math.min(place?.index ?? 0, (stories?.length ?? 0) - 1)
  }
  if (stories && !place) {
    const isStart = ({ id, seen }: Story) =>
      storyId === undefined ? !seen && !reel.highlight : id === storyId
    const index = stories.findIndex(isStart)
    if (index >= 0) setPlace(placeOf(index))
    else if (storyId === undefined && stories.length > 0) setPlace(placeOf(0))
  }
  const index = indexOf(place)
  const story = place && stories?.[index]

  const isEmpty = stories?.length === 0
  const leaveEmpty = useEffectEvent(() => {
    // Who has taken away their last one has seen enough.
    if (place?.isOwn) on.onClose()
    else if (storyId === undefined) on.onEmpty()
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
  // The picture comes first, and what surrounds it a moment later.
  const surrounded = useDeferredValue(story)
  const footer = useMemo(
    () => surrounded && <StoryFooter key={surrounded.id} story={surrounded} onTyping={type} />,
    [surrounded, type],
  )

  const isGone = stories && storyId !== undefined
  const message = isGone ? t.gone : error === undefined ? undefined : userFacingMessage(l10n, error)
  if (!story)
    return (
      <div className={styles.middle}>
        {message === undefined ? (
          <>
            <div className={styles.leave}>
              <IconButton icon={X} label={t.close} onClick={on.onClose} />
            </div>
            <Spinner size={36} stroke={3} />
          </>
        ) : (
          <>
            <p>{message}</p>
            <Button kind="text" onClick={on.onClose}>
              {t.close}
            </Button>
          </>
        )}
      </div>
    )

  const step = (by: number) => {
    const next = indexOf(wanted.current ?? place) + by
    if (stories[next]) {
      const place = placeOf(next)
      wanted.current = place
      // A picture that is ready need not wait until all the rest has been drawn.
      const pictures = [...stage.current!.children]
      const picture = pictures[pictured.indexOf(stories[next])]
      if (picture) for (const each of pictures) each.toggleAttribute('data-waiting', each !== picture)
      startTransition(() => setPlace(place))
    } else if (by > 0) on.onEnd()
    else if (!on.onStart()) setPlace(place => place && { ...place, round: place.round + 1 })
  }
  /** Nobody has gone on, though that may not be drawn yet. */
  const isWatched = () => indexOf(wanted.current ?? place) === index
  const isPaused = pausedId === story.id
  const isHeld = isMoving || isTouched || isZoomed || isTyping || isPaused
  const isPlaying = isShown && isCurrent && hasFocus && !isHeld
  const seen = () => {
    if (!story.seen && isWatched())
      actions.markSeen(story, !reel.highlight && stories.every(each => each.seen || each.id === story.id))
  }
  const isReady = isShown && readyId === story.id
  // One tap away on either side, but they never delay the one that is to be seen.
  const pictured = stories
    .slice(Math.max(0, index - 1), index + 2)
    .filter(each => each === story || isReady || each.id === readyId)
  const whereabouts = t.place(index + 1, stories.length)
  return (
    <div className={styles.reel} data-typing={isTyping || undefined}>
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
          // A finger that leaves may have sent the story away, and that comes first.
          onHold={isHeld => (isHeld ? setIsTouched(true) : startTransition(() => setIsTouched(false)))}
          onClose={on.onClose}
        />
      )}
      {isTyping && <StopTyping />}
      <div className={styles.top}>
        <Progress label={whereabouts} count={stories.length} index={index} bar={bar} />
        <StoryHeader
          story={story}
          title={reel.highlight?.title}
          spoken={isShown ? whereabouts : undefined}
          onClose={on.onClose}
        />
        {isReady && <StoryRemarks key={story.id} storyId={story.id} isPlaying={isPlaying} />}
      </div>
      {story.caption && <p className={styles.caption}>{story.caption}</p>}
      {footer}
    </div>
  )
}

/** Who touches the picture while the keyboard is there wants to see the story, not to lose it with the answer. */
function StopTyping() {
  return (
    <button
      type="button"
      className={styles.stage}
      aria-hidden="true"
      tabIndex={-1}
      // It leaves with the keyboard, and the tap would end on what lies below.
      onPointerDown={event => event.preventDefault()}
      onClick={({ currentTarget }) => currentTarget.focus()}
    />
  )
}

interface ProgressProps {
  label: string
  count: number
  index: number
  bar: RefObject<HTMLElement | null>
}

/** The bar of the story that plays is moved by its clock. */
function Progress({ label, count, index, bar }: ProgressProps) {
  return (
    <div className={styles.progress} role="img" aria-label={label}>
      {Array.from({ length: count }, (_, i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: each is a place
        <span key={`${i} ${i === index}`}>
          <i ref={i === index ? bar : undefined} data-full={i < index || undefined} />
        </span>
      ))}
    </div>
  )
}
