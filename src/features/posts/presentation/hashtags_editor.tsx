/*
 * Edits the hashtags of a draft that the parent owns: each change here hands a whole new draft up,
 * and it comes back as a property. Only whether the row is open, and the last refused draft, are
 * kept inside. Typed text becomes a hashtag by Enter, by the plus button or by choosing a
 * suggestion, and all three go through `add`. Suggestions are asked for only while the text makes
 * a valid hashtag and there is room for one more.
 */
import { ChevronDown, ChevronUp, Hash, Plus } from 'lucide-react'
import { type RefObject, useEffect, useRef, useState } from 'react'
import { Spinner } from '@/app/widgets/button/button'
import { IconButton } from '@/app/widgets/button/icon_button'
import { Chip, Chips } from '@/app/widgets/chips/chips'
import { TextField } from '@/app/widgets/fields/text_field'
import { ListRow } from '@/app/widgets/rows/list_row'
import { LastAnswer, useLastAnswer } from '@/app/widgets/states/last_answer'
import { ErrorRetry } from '@/app/widgets/states/states'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useScope, useWatch } from '@/platform/container/react'
import { isComposing } from '@/platform/page/composing'
import { hashtagFromInput } from '../domain/hashtag'
import { type HashtagDraft, takeHashtag } from '../domain/hashtag_draft'
import { postLimitsProvider } from '../domain/post_limits'
import { HashtagTile, hashtagSuggestionsProvider } from './hashtag_suggestions'
import styles from './hashtags_editor.module.css'

const editorTexts = texts({
  en: {
    title: 'Hashtags',
    hint: 'Enter a hashtag',
    add: 'Add hashtag',
    remove: (tag: string) => `Remove #${tag}`,
    // It needs no number, but is a function like `limit`, since the field calls whichever text
    // `problem` names with the limit.
    invalid: () => 'Use letters, digits and underscores',
    limit: (most: number) => `Add no more than ${most} hashtags`,
  },
  ru: {
    title: 'Хэштеги',
    hint: 'Введите хэштег',
    add: 'Добавить хэштег',
    remove: tag => `Убрать #${tag}`,
    invalid: () => 'Используйте буквы, цифры и подчёркивание',
    limit: most => `Можно добавить не более ${most} хэштегов`,
  },
})

interface HashtagsEditorProps {
  draft: HashtagDraft
  /**
   * Drafts made by typing or by removing a chip carry no `problem`, so the error goes away with
   * the next change.
   */
  onChanged: (draft: HashtagDraft) => void
  disabled: boolean
}

/** The row of a form that tells the hashtags, and opens to change them. */
export function HashtagsEditor({ draft, onChanged, disabled }: HashtagsEditorProps) {
  const t = useTexts(editorTexts)
  const limits = useWatch(postLimitsProvider)
  const [isOpen, setIsOpen] = useState(false)
  const field = useRef<HTMLInputElement>(null)
  const { hashtags, typed, problem } = draft
  // Each refusal is a draft of its own: the row opens for it, and may be closed again.
  const [refused, setRefused] = useState<HashtagDraft>()
  // State is set while rendering, which React answers by rendering again at once. Noting the draft
  // as refused ends that loop. Drafts are compared by identity, so the same refusal doesn't open a
  // row that was closed again, while a second refusal does.
  if (problem && draft !== refused) {
    setRefused(draft)
    setIsOpen(true)
  }
  useEffect(() => {
    // The field exists only in an open row, so the focus has to wait until that has been rendered.
    if (refused) field.current?.focus()
  }, [refused])

  const canAdd = !disabled && hashtags.length < limits.maxHashtags
  // Undefined means that the text can't be added now. The plus button is then disabled and no
  // suggestions show.
  const query = canAdd ? hashtagFromInput(typed, limits.hashtagMax) : undefined
  // A refused text also goes up as a draft, with its `problem`, and is shown from there.
  const add = (text: string) => onChanged(takeHashtag(draft, text, limits))
  // With "sea" and "sun" chosen and " sky " typed, this gives "#sea · #sun · sky". The typed part
  // has no "#" put before it, and drops out when blank.
  const summary = [...hashtags.map(tag => `#${tag}`), typed.trim()].filter(each => each !== '').join(' · ')
  return (
    <>
      <ListRow
        icon={<Hash aria-hidden="true" />}
        title={t.title}
        {...(!isOpen && summary !== '' && { subtitle: <span className={styles.summary}>{summary}</span> })}
        trailing={isOpen ? <ChevronUp aria-hidden="true" /> : <ChevronDown aria-hidden="true" />}
        expanded={isOpen}
        disabled={disabled}
        onClick={() => setIsOpen(!isOpen)}
      />
      {isOpen && (
        <div className={styles.editor}>
          {hashtags.length > 0 && (
            <Chips>
              {hashtags.map(tag => (
                <Chip
                  key={tag}
                  removeLabel={t.remove(tag)}
                  disabled={disabled}
                  onRemove={() => onChanged({ hashtags: hashtags.filter(each => each !== tag), typed })}
                >
                  #{tag}
                </Chip>
              ))}
            </Chips>
          )}
          <TextField
            ref={field}
            label={t.hint}
            value={typed}
            onChanged={text => onChanged({ hashtags, typed: text })}
            error={problem && t[problem](limits.maxHashtags)}
            // One more, for the "#".
            maxLength={limits.hashtagMax + 1}
            countFrom={Number.POSITIVE_INFINITY}
            autoCapitalize="none"
            autoComplete="off"
            enterKeyHint="done"
            disabled={!canAdd && typed === ''}
            onKeyDown={event => {
              // While an input method is composing, Enter accepts its proposal and must not add
              // the half-written word.
              if (event.key !== 'Enter' || isComposing(event.nativeEvent)) return
              // Otherwise Enter could also submit a form around the field.
              event.preventDefault()
              add(typed)
            }}
            trailing={
              <IconButton
                icon={Plus}
                label={t.add}
                disabled={query === undefined}
                onClick={() => {
                  add(typed)
                  // The tap moved the focus to the button. It goes back, so that the next hashtag
                  // can be typed at once.
                  field.current!.focus()
                }}
              />
            }
          />
          {query !== undefined && <Suggestions query={query} chosen={hashtags} choose={add} field={field} />}
        </div>
      )}
    </>
  )
}

interface SuggestionsProps {
  query: string
  chosen: readonly string[]
  choose: (tag: string) => void
  /** The field below which the suggestions stand. */
  field: RefObject<HTMLElement | null>
}

/**
 * Shows the suggestions for the query. While a new answer is on its way, the last one stays in
 * view, marked as old. Hashtags that are already chosen are listed, but can't be tapped.
 */
function Suggestions({ query, chosen, choose, field }: SuggestionsProps) {
  const scope = useScope()
  const provider = hashtagSuggestionsProvider(query)
  const { value, error, busy } = useLastAnswer(useWatch(provider))
  const list = useRef<HTMLDivElement>(null)
  const count = value?.length
  useEffect(() => {
    // Neither a missing answer nor an empty one has a list to scroll to.
    if (!count) return
    // Suggestions would hide behind the keyboard. Where there is no room for all, at least the field stays in view.
    list.current?.scrollIntoView({ block: 'nearest' })
    // The field comes second so that it wins: if both don't fit, this undoes as much of the first
    // scroll as it needs.
    field.current?.scrollIntoView({ block: 'nearest' })
  }, [count, field])
  // Without any answer to show, it is either still loading or has failed.
  if (!value)
    return busy ? (
      <div className={styles.waiting}>
        <Spinner size={24} stroke={2} />
      </div>
    ) : (
      <ErrorRetry error={error} onRetry={() => scope.invalidate(provider)} />
    )
  if (value.length === 0) return null
  return (
    <div ref={list} className={styles.suggestions}>
      <LastAnswer isOld={busy}>
        {value.map(each => (
          <HashtagTile
            key={each.tag}
            suggestion={each}
            onClick={chosen.includes(each.tag) ? undefined : () => choose(each.tag)}
          />
        ))}
      </LastAnswer>
    </div>
  )
}
