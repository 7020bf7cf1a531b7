import { useState } from 'react'
import { TextArea } from '@/app/widgets/fields/text_field'
import { present } from '@/core/json'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { MediaWords } from '@/features/media/domain/media_words'
import { TagPeopleTile } from '@/features/people/presentation/tag_people_sheet'
import { useWatch } from '@/platform/container/react'
import { takeHashtag } from '../domain/hashtag_draft'
import { postLimitsProvider } from '../domain/post_limits'
import { sameWords, wordsOf } from '../domain/post_words'
import { HashtagsEditor } from './hashtags_editor'
import styles from './post_words_form.module.css'

const formTexts = texts({
  en: { caption: 'Write a caption…' },
  ru: { caption: 'Добавить подпись…' },
})

const nothing: MediaWords = { hashtags: [], tags: [] }

/** Caption, hashtags and tags in the form of a new post, or of one that is edited. `now`: those with which it begins. */
export function usePostWords(before: MediaWords = nothing, now = before) {
  const limits = useWatch(postLimitsProvider)
  const [caption, setCaption] = useState(now.caption ?? '')
  const [tagged, setTagged] = useState(now.tags)
  const [hashtags, setHashtags] = useState({ hashtags: now.hashtags, typed: '' })

  const wordsWith = (accepted: readonly string[]): MediaWords =>
    present({
      caption: caption.trim() || undefined,
      hashtags: accepted,
      tags: tagged,
    })
  const isPending = hashtags.typed.trim() !== ''
  return {
    fields: { caption, setCaption, tagged, setTagged, hashtags, setHashtags },
    isDirty: isPending || !sameWords(wordsOf(wordsWith(hashtags.hashtags)), wordsOf(before)),
    /** The words as they stand, with the hashtag that is still being typed if it is one. */
    written: () => wordsWith(takeHashtag(hashtags, hashtags.typed, limits).hashtags),
    /** The same, to be sent. Undefined if that is invalid: then the form says so. */
    finish(): MediaWords | undefined {
      if (!isPending) return wordsWith(hashtags.hashtags)
      const taken = takeHashtag(hashtags, hashtags.typed, limits)
      setHashtags(taken)
      return taken.problem ? undefined : wordsWith(taken.hashtags)
    },
  }
}

interface PostWordsFormProps {
  fields: ReturnType<typeof usePostWords>['fields']
  disabled: boolean
  /** How many lines the caption's field has, at least and at most. */
  lines: readonly [min: number, max: number]
  /** The part of the longest caption from which on its length shows. */
  countFrom?: number
}

export function PostWordsForm({ fields, disabled, lines: [min, max], countFrom = 0 }: PostWordsFormProps) {
  const t = useTexts(formTexts)
  const { captionMax, maxTags } = useWatch(postLimitsProvider)
  return (
    <>
      <div className={styles.caption}>
        <TextArea
          label={t.caption}
          value={fields.caption}
          onChanged={fields.setCaption}
          minLines={min}
          maxLines={max}
          maxLength={captionMax}
          countFrom={countFrom * captionMax}
          autoCapitalize="sentences"
          disabled={disabled}
        />
      </div>
      <HashtagsEditor draft={fields.hashtags} onChanged={fields.setHashtags} disabled={disabled} />
      <TagPeopleTile tagged={fields.tagged} onChanged={fields.setTagged} max={maxTags} disabled={disabled} />
    </>
  )
}
