/*
 * Lets a form choose which people are tagged. `TagPeopleTile` shows the current choice and opens a
 * sheet with `TagPeople`, which works on its own copy: chips for those chosen, a search field, and
 * results with checkboxes. The copy goes back through `done` and then `onChanged`, so the form's
 * list changes only at the end.
 */
import { ChevronRight, Tag } from 'lucide-react'
import { useState } from 'react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { Chip, Chips } from '@/app/widgets/chips/chips'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { SearchField } from '@/app/widgets/fields/search_field'
import { ListRow } from '@/app/widgets/rows/list_row'
import { countedTexts } from '@/core/l10n/counted_texts'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { UserSummary } from '../domain/user_summary'
import { PeopleSearchResults, peopleSearchProvider, useFoundPeople } from './people_search'
import styles from './tag_people_sheet.module.css'
import { UserNameSpan } from './user_name'
import { UserNames } from './user_names'
import { VerifiedMark } from './verified_badge'

const tagTexts = texts({
  en: {
    title: 'Tag people',
    done: 'Done',
    hint: 'Name or @username',
    untag: (name: string) => `Untag ${name}`,
  },
  ru: {
    title: 'Отметить людей',
    done: 'Готово',
    hint: 'Имя или @username',
    untag: name => `Убрать отметку: ${name}`,
  },
})

interface TagPeopleTileProps {
  tagged: readonly UserSummary[]
  onChanged: (tagged: readonly UserSummary[]) => void
  /** How many people may be tagged at most. */
  max: number
  disabled?: boolean
}

/** The row of a form that tells who is tagged, and opens the choice. */
export function TagPeopleTile({ tagged, onChanged, max, disabled = false }: TagPeopleTileProps) {
  const t = useTexts(tagTexts)
  const { showAppSheet } = useDialogs()
  const choose = async () => {
    const chosen = await showAppSheet<readonly UserSummary[]>(close => (
      <TagPeople initial={tagged} max={max} done={close} />
    ))
    // Closing the sheet without a choice changes nothing. An empty list is truthy, so untagging
    // everybody still reaches the form.
    if (chosen) onChanged(chosen)
  }
  return (
    <ListRow
      icon={<Tag aria-hidden="true" />}
      title={t.title}
      {...(tagged.length > 0 && {
        subtitle: (
          <span className={styles.names}>
            <UserNames users={tagged} handles />
          </span>
        ),
      })}
      trailing={<ChevronRight aria-hidden="true" />}
      disabled={disabled}
      onClick={choose}
    />
  )
}

interface TagPeopleProps {
  /**
   * Only the start of the choice: it is read at the first render, and a later change of it doesn't
   * touch what is chosen in the open sheet.
   */
  initial: readonly UserSummary[]
  max: number
  done: (chosen: readonly UserSummary[]) => void
}

/** The content of the sheet. The form gets the choice only with "Done". */
export function TagPeople({ initial, max, done }: TagPeopleProps) {
  const t = useTexts(tagTexts)
  const counted = useTexts(countedTexts)
  const [chosen, choose] = useState(initial)
  const [typed, type] = useState('')
  // The trimmed text names the search, so "anna" and "anna " share one provider. The field itself
  // keeps the blank.
  const query = typed.trim()
  // With `>=` a list that already starts above the limit counts as full, too.
  const isFull = chosen.length >= max
  // Compares ids, because the same member may be one object in `initial` and another in the search
  // results.
  const isChosen = ({ id }: UserSummary) => chosen.some(each => each.id === id)
  // Removing works at the limit, adding doesn't. With `max` 2 and two chosen, a third is ignored
  // until one of them goes; the checkboxes follow the same rule, so those of chosen people stay
  // usable. A new array is made each time, since `initial` belongs to the form and must not be
  // changed in place.
  const toggle = (user: UserSummary) => {
    if (isChosen(user)) choose(chosen.filter(({ id }) => id !== user.id))
    else if (!isFull) choose([...chosen, user])
  }
  return (
    <div className={styles.sheet}>
      <AppSheetHeader title={t.title} actionLabel={t.done} onAction={() => done(chosen)} />
      {chosen.length > 0 && (
        <div className={styles.chosen}>
          <Chips onOneLine>
            {chosen.map(user => {
              // The chip and its untag label share this name, which falls back to the display name
              // for a member without a username.
              const name = user.username ?? user.displayName
              return (
                <Chip key={user.id} removeLabel={t.untag(name)} onRemove={() => toggle(user)}>
                  {name}
                  {user.isVerified && <VerifiedMark size={14} />}
                </Chip>
              )
            })}
          </Chips>
        </div>
      )}
      <div className={styles.search}>
        <SearchField hint={t.hint} value={typed} onChanged={type} autoFocus />
      </div>
      {isFull && <p className={styles.full}>{counted.tagUpTo(max)}</p>}
      <div className={styles.results}>
        <PeopleSearchResults
          query={query}
          {...useFoundPeople(peopleSearchProvider(query))}
          idle={null}
          row={user => (
            <label key={user.id} className={styles.person}>
              <UserAvatar user={user} size={44} />
              <span className={styles.who}>
                <UserNameSpan user={user} badgeSize={16} />
                {user.username && <small>@{user.username}</small>}
              </span>
              <input
                type="checkbox"
                checked={isChosen(user)}
                disabled={isFull && !isChosen(user)}
                onChange={() => toggle(user)}
              />
            </label>
          )}
        />
      </div>
    </div>
  )
}
