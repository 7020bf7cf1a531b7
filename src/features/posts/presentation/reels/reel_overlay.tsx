/*
 * Lays the author, caption, comments and action buttons over a reel. ReelOverlay arranges the
 * panels, Rail builds the column of buttons, and ReelAction is the button they share, which sends
 * its action through runUserAction. Whatever needs data beyond the post itself, such as the top
 * comments or the saved state, sits in a component of its own that is mounted only for the current
 * reel. That is how neighbouring reels can look alike without starting those watches.
 */
import { Bookmark, CircleAlert, Heart, MessageCircle, Send } from 'lucide-react'
import type { CSSProperties, ReactNode } from 'react'
import { Spinner } from '@/app/widgets/button/button'
import { LongText } from '@/app/widgets/layout/long_text'
import { useUserActions } from '@/core/errors/react'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { VideoAttachment } from '@/features/media/domain/visual_media'
import { useReelSoundSheet } from '@/features/media/presentation/reel_sound_sheet'
import { CommentPreview } from '@/features/people/presentation/comment_preview'
import { useOpenProfile } from '@/features/people/presentation/open_profile'
import { ProfileFollowButton } from '@/features/people/presentation/profile_follow_button'
import { UserName } from '@/features/people/presentation/user_name'
import { StoryAvatar } from '@/features/stories/presentation/lists/story_avatar'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import type { Post } from '../../domain/post'
import { newPostLocation, postCommentsLocation, sharePostLocation } from '../../posts_locations'
import { topCommentsProvider } from '../comments/comment_lists'
import { postActionsProvider } from '../post_actions'
import { PostMenu } from '../post_menu'
import { PostViews } from '../post_views'
import { savedPostProvider } from '../saved_post'
import styles from './reel_overlay.module.css'
import { ReelRecord } from './reel_record'

const overlayTexts = texts({
  en: {
    like: 'Like',
    unlike: 'Unlike',
    comments: 'Comments',
    share: 'Send as a message',
    save: 'Save',
    unsave: 'Remove from saved',
    retry: 'Retry',
    sound: 'Reel sound',
  },
  ru: {
    like: 'Нравится',
    unlike: 'Убрать лайк',
    comments: 'Комментарии',
    share: 'Отправить в личные сообщения',
    save: 'Сохранить',
    unsave: 'Убрать из сохранённого',
    retry: 'Повторить',
    sound: 'Звук ролика',
  },
})

interface ReelOverlayProps {
  post: Post
  /** The video on the screen, of all that the post has. */
  video: VideoAttachment | undefined
  /** False for the reels above and below: they look the same, but ask the service nothing. */
  isCurrent: boolean
  isPlaying: boolean
  /**
   * Undefined when the reel was not picked by the service. The menu gets it as it is.
   */
  onNotInterested: (() => unknown) | undefined
}

/** Whose reel it is, what they say about it, and what one can do with it. */
export function ReelOverlay({ post, video, isCurrent, isPlaying, onNotInterested }: ReelOverlayProps) {
  const openProfile = useOpenProfile()
  const { id, author, caption, commentsCount, viewsCount } = post
  // Gives the stylesheet the shape of the video as width divided by height: 1080 by 1920 becomes
  // 0.5625. Without a video it is 1, a square. The cast is needed because CSSProperties knows no
  // custom properties.
  const shape = { '--aspect': video ? video.width / video.height : 1 } as CSSProperties
  // LongText has the caption as its key, so an edited caption starts with fresh state. The sound
  // button appears only for a video with a known sound duration; the check is against undefined,
  // so a duration of 0 would still show it.
  return (
    <div className={styles.overlay} style={shape}>
      <div className={styles.menu}>
        <PostMenu post={post} onNotInterested={onNotInterested} />
      </div>
      <div className={styles.panels}>
        <div className={styles.info}>
          {isCurrent && commentsCount > 0 && <TopComments postId={id} isPlaying={isPlaying} />}
          <div className={styles.author}>
            <StoryAvatar user={author} size={40} isAsking={isCurrent} onClick={() => openProfile(author)} />
            <UserName user={author} text={author.username} />
            {isCurrent && <ProfileFollowButton user={author} />}
          </div>
          {caption && <LongText key={caption} words={caption} />}
          <PostViews count={viewsCount} className={styles.views} />
        </div>
        <Rail post={post} isCurrent={isCurrent}>
          {video?.soundDurationMs !== undefined && (
            <Sound id={video.id} isSpinning={isCurrent && isPlaying} />
          )}
        </Rail>
      </div>
    </div>
  )
}

/**
 * A component of its own because a hook cannot be called conditionally: the watch begins when this
 * is mounted and ends when it goes. Until comments have loaded, the preview gets undefined.
 */
function TopComments({ postId, isPlaying }: { postId: string; isPlaying: boolean }) {
  const { value } = useWatch(topCommentsProvider(postId))
  return <CommentPreview comments={value?.items} isActive={isPlaying} />
}

interface RailProps {
  post: Post
  isCurrent: boolean
  children: ReactNode
}

/**
 * The like button keeps the label "Like" in both states and tells the state through aria-pressed;
 * only the title switches to "Unlike". For a reel that is not current, the save button has no
 * `run` and is therefore disabled, but it still shows its count.
 */
function Rail({ post, isCurrent, children }: RailProps) {
  const t = useTexts(overlayTexts)
  const { nav } = usePage()
  const actions = useWatch(postActionsProvider)
  const { id, liked, likesCount, commentsCount, sharesCount, savesCount } = post
  return (
    <div className={styles.rail} data-column>
      <ReelAction
        label={t.like}
        title={liked ? t.unlike : t.like}
        isOn={liked}
        count={likesCount}
        run={() => actions.toggleLike(id)}
      >
        <Heart className={styles.heart} aria-hidden="true" />
      </ReelAction>
      <ReelAction
        label={t.comments}
        count={commentsCount}
        run={() => void nav.push(postCommentsLocation(id))}
      >
        <MessageCircle aria-hidden="true" />
      </ReelAction>
      <ReelAction label={t.share} count={sharesCount} run={() => void nav.push(sharePostLocation(id))}>
        <Send aria-hidden="true" />
      </ReelAction>
      {isCurrent ? (
        <SaveAction id={id} count={savesCount} />
      ) : (
        <ReelAction label={t.save} count={savesCount}>
          <Bookmark aria-hidden="true" />
        </ReelAction>
      )}
      {children}
    </div>
  )
}

/** Leads to a new post that begins with the same sound. */
function Sound({ id, isSpinning }: { id: string; isSpinning: boolean }) {
  const t = useTexts(overlayTexts)
  const { nav } = usePage()
  const showReelSound = useReelSoundSheet()
  // Waits for the sheet to give a sound. If it closes without one, the member stays on the reel;
  // otherwise the id of the sound travels along with the navigation to the new post.
  const open = async () => {
    const sound = await showReelSound(id)
    if (sound) void nav.push(newPostLocation(), sound.id)
  }
  return <ReelRecord isSpinning={isSpinning} label={t.sound} onClick={open} />
}

/**
 * Unlike the like, the saved state is not part of the post and is watched separately. While it is
 * unknown, the button is disabled, because the action has to send the opposite of the present
 * state.
 */
function SaveAction({ id, count }: { id: string; count: number }) {
  const t = useTexts(overlayTexts)
  const actions = useWatch(postActionsProvider)
  const { value: isSaved, error, busy } = useWatch(savedPostProvider(id))
  const saved = useOperations(savedPostProvider(id))
  // An error takes over the button only while no state is known. If a value is there, a later
  // error leaves the button usable. Retrying reads the state again, and `busy` shows the spinner
  // meanwhile.
  if (isSaved === undefined && error !== undefined)
    return (
      <ReelAction label={t.retry} count={count} busy={busy} run={() => saved.refresh()}>
        <CircleAlert aria-hidden="true" />
      </ReelAction>
    )
  return (
    <ReelAction
      label={t.save}
      title={isSaved ? t.unsave : t.save}
      isOn={isSaved ?? false}
      count={count}
      run={isSaved === undefined ? undefined : () => actions.setSaved(id, !isSaved)}
    >
      <Bookmark className={styles.bookmark} aria-hidden="true" />
    </ReelAction>
  )
}

interface ReelActionProps {
  label: string
  /**
   * Falls back to the label.
   */
  title?: string
  /**
   * Left out for buttons that are no toggles: aria-pressed is then undefined, and React omits the
   * attribute.
   */
  isOn?: boolean
  /**
   * Zero is neither shown nor read out.
   */
  count: number
  /** Turns, and takes no press. */
  busy?: boolean
  /** What a tap does. Absent while that is impossible. */
  run?: (() => unknown) | undefined
  children: ReactNode
}

/**
 * The button is disabled whenever `run` is absent, so the handler can assert that it is there.
 * Screen readers get the count from formatCount after the label, while the visible text under the
 * icon is the compact form. The span stays in place, though empty, when the count is 0.
 */
function ReelAction({ label, title = label, isOn, count, busy, run, children }: ReelActionProps) {
  const l10n = useLocalizations()
  const { runUserAction } = useUserActions()
  return (
    <button
      type="button"
      title={title}
      aria-label={count > 0 ? `${label}, ${l10n.formatCount(count)}` : label}
      aria-pressed={isOn}
      aria-busy={busy}
      disabled={!run || busy}
      onClick={() => void runUserAction(run!)}
    >
      {busy ? <Spinner size={24} stroke={2} /> : children}
      <span>{count > 0 && l10n.formatCompactCount(count)}</span>
    </button>
  )
}
