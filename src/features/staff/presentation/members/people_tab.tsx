/*
 * Shows a searchable list of members with their activity, gender and platforms. The typed text is
 * the only state: trimmed, it selects which list of staffPeopleProvider is shown, and each entry
 * of that list becomes a tile.
 */
import { useState } from 'react'
import { SearchField } from '@/app/widgets/fields/search_field'
import { SearchedView } from '@/app/widgets/paged/searched_view'
import { EmptyHint } from '@/app/widgets/states/states'
import { dot } from '@/core/l10n/dot'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { StaffDirectoryEntry } from '../../domain/staff_user'
import { staffPeopleProvider } from '../staff_lists'
import styles from '../staff_tab.module.css'
import { StaffUserTile } from '../staff_user_tile'

const peopleTexts = texts({
  en: {
    hint: '@username or name',
    empty: 'No users found',
    online: 'Online',
    neverSeen: 'Last activity unknown',
    lastSeen: (time: string) => `Last active: ${time}`,
    male: 'Male',
    female: 'Female',
    noGender: 'Gender not specified',
    noPlatform: 'Platform unknown',
  },
  ru: {
    hint: '@username или имя',
    empty: 'Пользователи не найдены',
    online: 'В сети',
    neverSeen: 'Нет данных о последней активности',
    lastSeen: time => `Последняя активность: ${time}`,
    male: 'Мужской',
    female: 'Женский',
    noGender: 'Пол не указан',
    noPlatform: 'Платформа неизвестна',
  },
})

/**
 * The keys must cover each platform an entry can name, since the look-up in Person has no
 * fallback.
 */
const platforms = { android: 'Android', ios: 'iOS' }

/** All members, and when they were here. */
export function PeopleTab() {
  const t = useTexts(peopleTexts)
  const [typed, type] = useState('')
  return (
    <div className={styles.tab}>
      <div className={styles.choice}>
        <SearchField hint={t.hint} value={typed} onChanged={type} />
      </div>
      <SearchedView
        text={typed.trim()}
        listOf={staffPeopleProvider}
        row={row}
        empty={() => <EmptyHint text={t.empty} />}
      />
    </div>
  )
}

/**
 * Defined outside the component, so the function stays the same between renders. It only wraps
 * Person, because the hooks for texts need a component of their own.
 */
const row = (entry: StaffDirectoryEntry) => <Person entry={entry} />

function Person({ entry }: { entry: StaffDirectoryEntry }) {
  const l10n = useLocalizations()
  const t = useTexts(peopleTexts)
  const { online, lastSeenAt, gender } = entry
  // Worked out for everyone, but shown only when the member is not online.
  const seen = lastSeenAt ? t.lastSeen(l10n.formatDateTime(lastSeenAt)) : t.neverSeen
  const phones = entry.platforms.map(each => platforms[each])
  // A missing part gets a text of its own instead of being left out: a woman with both platforms
  // gives Female, Android and iOS, while an entry with neither gives "Gender not specified" and
  // "Platform unknown".
  const detail = [gender ? t[gender] : t.noGender, ...(phones.length > 0 ? phones : [t.noPlatform])]
  return <StaffUserTile user={entry} activity={online ? t.online : seen} detail={detail.join(dot)} />
}
