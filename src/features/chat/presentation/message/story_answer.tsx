/*
 * Shows the story that a message answers, under a heading that depends on whose reply it is.
 * Without a story, a notice that it is gone follows. With one, its picture stands in a box of
 * limited proportions, and until the story expires a button leads to its author's stories.
 */
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { serviceClockProvider } from '@/core/network/service_clock'
import { MediaImage } from '@/features/media/presentation/media_image'
import type { Story } from '@/features/stories/domain/story'
import { storyLocation } from '@/features/stories/stories_locations'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { Gone } from '../sharing/shared_card'
import styles from './story_answer.module.css'

const answerTexts = texts({
  en: {
    mine: 'You answered a story',
    theirs: 'Answered your story',
    gone: 'The story is no longer there',
    open: 'Open the stories',
  },
  ru: {
    mine: 'Вы ответили на историю',
    theirs: 'Ответ на вашу историю',
    gone: 'История больше недоступна',
    open: 'Открыть истории',
  },
})

/** The shapes that the picture may have: width divided by height. */
const narrowest = 9 / 16
/**
 * A picture of 900 by 2000 has 0.45 and is raised to 9 / 16, which is 0.5625; one of 1200 by 900,
 * about 1.33, keeps its shape.
 */
const widest = 16 / 9

/** The story that a message answers. It can be seen here after its day, but no longer opened. */
export function StoryAnswer({ story, isMine }: { story: Story | undefined; isMine: boolean }) {
  const t = useTexts(answerTexts)
  const { nav } = usePage()
  // Expiry is compared with this clock and not with `Date.now()`. At the very moment of expiry the
  // button is already gone, as the comparison is strict.
  const clock = useWatch(serviceClockProvider)
  const heading = <p className={styles.heading}>{isMine ? t.mine : t.theirs}</p>
  if (!story)
    return (
      <>
        {heading}
        <Gone>{t.gone}</Gone>
      </>
    )
  const { media, author, expiresAt } = story
  const aspect = Math.min(widest, Math.max(narrowest, media.width / media.height))
  return (
    <>
      {heading}
      <div className={styles.story} style={{ aspectRatio: aspect }}>
        <MediaImage media={media} alt="" />
        {expiresAt.getTime() > clock.now() && (
          <button type="button" aria-label={t.open} onClick={() => void nav.push(storyLocation(author.id))} />
        )}
      </div>
    </>
  )
}
