/*
 * Draws the sheet's content: a heading, a row of tabs, and below it the emoji of the chosen group
 * or what the caller offers. The chosen place is the only state, and it is also the index into
 * `emojiTable`. Choices go straight to `onEmoji` and close nothing; only `done` and the caller's
 * own content can do that.
 */
import { type ReactNode, useState } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { AppSheetHeader } from '../dialogs/sheet_page'
import { EmojiGrid } from './emoji_grid'
import styles from './emoji_picker.module.css'
import { emojiTable } from './emoji_table'

/** `groups` has the order of `emojiTable`. */
const pickerTexts = texts({
  en: {
    emoji: 'Emoji',
    done: 'Done',
    groups: ['Smileys', 'People', 'Animals', 'Food', 'Travel', 'Activities', 'Objects', 'Symbols', 'Flags'],
  },
  ru: {
    emoji: 'Смайлики',
    done: 'Готово',
    groups: ['Эмоции', 'Люди', 'Животные', 'Еда', 'Места', 'Занятия', 'Предметы', 'Символы', 'Флаги'],
  },
})

/** What somebody offers beside the emoji, in a tab before theirs. */
export interface ExtraTab {
  label: string
  content: ReactNode
}

interface EmojiPickerProps {
  onEmoji: (emoji: string) => void
  done: () => void
  /**
   * May be undefined outright: `useEmojiPicker` passes it so when its caller has no tab to offer.
   */
  extra?: ExtraTab | undefined
}

export function EmojiPicker({ onEmoji, done, extra }: EmojiPickerProps) {
  const t = useTexts(pickerTexts)
  // The first group is open at the start, even when an extra tab stands before it.
  const [group, setGroup] = useState<number | 'extra'>(0)
  // Places are given out before the extra tab is put in front, so they still fit `emojiTable`:
  // with an extra tab, the first group is second in the row but keeps place 0.
  const tabs = t.groups.map((label, place) => ({ label, place: place as number | 'extra' }))
  if (extra) tabs.unshift({ label: extra.label, place: 'extra' })
  return (
    <div className={styles.picker}>
      <AppSheetHeader title={t.emoji} actionLabel={t.done} onAction={done} />
      <div className={styles.groups}>
        {tabs.map(({ label, place }) => (
          <button
            key={label}
            type="button"
            aria-pressed={place === group}
            onClick={({ currentTarget }) => {
              setGroup(place)
              // A tab half out of sight moves to the middle, which brings its neighbours into
              // reach.
              currentTarget.scrollIntoView({ inline: 'center', block: 'nearest' })
            }}
          >
            {label}
          </button>
        ))}
      </div>
      {group === 'extra' ? (
        extra?.content
      ) : (
        // With a key of its own, another group begins at its top.
        <EmojiGrid key={group} emoji={emojiTable[group]!} onEmoji={onEmoji} />
      )}
    </div>
  )
}
