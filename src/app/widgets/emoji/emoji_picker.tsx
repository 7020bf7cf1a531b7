import { useState } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { AppSheetHeader } from '../dialogs/sheet_page'
import { EmojiGrid } from './emoji_grid'
import styles from './emoji_picker.module.css'
import { emojiTable } from './emoji_table'

/** `groups`: in the order of the table. */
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

interface EmojiPickerProps {
  onEmoji: (emoji: string) => void
  done: () => void
}

export function EmojiPicker({ onEmoji, done }: EmojiPickerProps) {
  const t = useTexts(pickerTexts)
  const [group, setGroup] = useState(0)
  return (
    <div className={styles.picker}>
      <AppSheetHeader title={t.emoji} actionLabel={t.done} onAction={done} />
      <div className={styles.groups}>
        {t.groups.map((name, i) => (
          <button
            key={name}
            type="button"
            aria-pressed={i === group}
            onClick={({ currentTarget }) => {
              setGroup(i)
              currentTarget.scrollIntoView({ inline: 'center', block: 'nearest' })
            }}
          >
            {name}
          </button>
        ))}
      </div>
      {/* Another group begins at its top. */}
      <EmojiGrid key={group} emoji={emojiTable[group]!} onEmoji={onEmoji} />
    </div>
  )
}
