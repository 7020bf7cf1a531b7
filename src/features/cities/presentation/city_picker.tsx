/*
 * Lets somebody search for a city and choose it, or choose none. The trimmed text decides what is
 * shown: nothing typed gives the suggestion and the unfiltered list, too short a text gives a
 * hint, and a longer one gives search results. Each row and the choice of no city report through
 * the same choose callback, which comes from the sheet.
 */
import { Check, MapPin, MapPinOff } from 'lucide-react'
import { type ReactNode, useCallback, useMemo, useState } from 'react'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { SearchField } from '@/app/widgets/fields/search_field'
import { PagedView } from '@/app/widgets/paged/paged_view'
import { ListRow } from '@/app/widgets/rows/list_row'
import { SkeletonRows } from '@/app/widgets/skeleton/skeleton'
import { EmptyHint, ErrorRetry } from '@/app/widgets/states/states'
import { countedTexts } from '@/core/l10n/counted_texts'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { Paged } from '@/core/network/page'
import { queryIsLongEnough } from '@/core/network/search_as_you_type'
import type { Loaded } from '@/platform/container/container'
import { useOperations, useWatch } from '@/platform/container/react'
import type { City } from '../domain/city'
import { cityLimitsProvider } from '../domain/city_limits'
import styles from './city_picker.module.css'
import { citySearchProvider } from './city_search'
import { citySuggestionProvider } from './city_suggestion'

const pickerTexts = texts({
  en: {
    city: 'City',
    search: 'Search cities',
    none: 'Do not specify a city',
    suggested: 'Suggested city · approximate IP location',
    notFound: 'No cities found. Try another name',
    chosen: 'Selected',
  },
  ru: {
    city: 'Город',
    search: 'Поиск города',
    none: 'Не указывать город',
    suggested: 'Возможно, ваш город · по IP',
    notFound: 'Город не найден. Попробуйте другое название',
    chosen: 'Выбран',
  },
})

/** What the member has chosen: no city if they would rather not say. */
export interface CityChoice {
  /**
   * Missing when the member chose to name no city.
   */
  readonly city?: City
}

interface CityPickerProps {
  chosenId: number | undefined
  choose: (choice: CityChoice) => void
}

/** The content of a sheet in which a city is chosen. */
export function CityPicker({ chosenId, choose }: CityPickerProps) {
  const t = useTexts(pickerTexts)
  const counted = useTexts(countedTexts)
  const { searchMin, searchMax } = useWatch(cityLimitsProvider)
  const [typed, type] = useState('')
  // Searches use the trimmed text while the field keeps what was typed, so "ka" and "ka " share
  // one search and spaces alone count as no text.
  const text = typed.trim()
  // Kept between keystrokes, so the list gets a new row function only when the chosen city or the
  // callback changes.
  const row = useCallback(
    (city: City) => <CityRow city={city} isChosen={city.id === chosenId} choose={choose} />,
    [chosenId, choose],
  )
  // With a searchMin of 2, an empty text shows the list, "k" the hint and "ka" a search. The key
  // mounts the list anew for each text, so no state of one search is carried into the next.
  return (
    <div className={styles.picker}>
      <AppSheetHeader title={t.city} />
      <div className={styles.search}>
        <SearchField hint={t.search} value={typed} onChanged={type} maxLength={searchMax} />
      </div>
      {text !== '' && !queryIsLongEnough(text, searchMin) ? (
        <p className={styles.hint}>{counted.typeAtLeast(searchMin)}</p>
      ) : (
        <Cities key={text} text={text} row={row} choose={choose} />
      )}
    </div>
  )
}

interface CitiesProps {
  text: string
  row: (city: City) => ReactNode
  choose: (choice: CityChoice) => void
}

function Cities({ text, row, choose }: CitiesProps) {
  const t = useTexts(pickerTexts)
  const state = useWatch(citySearchProvider(text))
  // Selects the id alone, since nothing else of the suggestion matters for filtering.
  const suggestedId = useWatch(citySuggestionProvider, ({ value }) => value?.id)
  // The suggested city already stands above the list.
  const shown = useMemo(() => (text === '' ? without(state, suggestedId) : state), [state, suggestedId, text])
  // Must have the same text as the state watched above, or the list would show one search and
  // operate on another.
  const controller = useOperations(citySearchProvider(text))
  return (
    <PagedView
      state={shown}
      controller={controller}
      row={row}
      loading={<SkeletonRows count={3} />}
      empty={<EmptyHint text={t.notFound} />}
      header={text === '' && <FirstChoices row={row} choose={choose} />}
    />
  )
}

/**
 * Returns copies, because the state belongs to the search provider. Everything but the items is
 * kept, so paging goes on as before. Without an id no city matches and all stay; a state without a
 * value is returned as it is.
 */
function without(state: Loaded<Paged<City>>, id: number | undefined): Loaded<Paged<City>> {
  const { value } = state
  return value ? { ...state, value: { ...value, items: value.items.filter(city => city.id !== id) } } : state
}

/** The suggested city, and the choice to name none. */
function FirstChoices({ row, choose }: Omit<CitiesProps, 'text'>) {
  const t = useTexts(pickerTexts)
  const suggestion = useOperations(citySuggestionProvider)
  const state = useWatch(citySuggestionProvider)
  const { value: city, error } = state
  // The error gives way as soon as the state has a value key, even if the value is empty: a later
  // failure doesn't hide an answer that is already there.
  return (
    <>
      <ListRow title={t.none} icon={<MapPinOff />} onClick={() => choose({})} />
      {error !== undefined && !('value' in state) && (
        <ErrorRetry error={error} onRetry={() => suggestion.refreshQuietly()} />
      )}
      {city && (
        <div className={styles.suggested}>
          <h3>{t.suggested}</h3>
          {row(city)}
        </div>
      )}
    </>
  )
}

function CityRow({
  city,
  isChosen,
  choose,
}: {
  city: City
  isChosen: boolean
  choose: CitiesProps['choose']
}) {
  const t = useTexts(pickerTexts)
  const { name, region, country } = city
  // A region that repeats the name is left out: a city Moscow in a region Moscow shows "Russia",
  // while Kazan in Tatarstan shows "Tatarstan · Russia".
  return (
    <ListRow
      title={name}
      subtitle={region === undefined || region === name ? country : `${region} · ${country}`}
      icon={<MapPin />}
      trailing={isChosen && <Check color="var(--accent)" role="img" aria-label={t.chosen} />}
      onClick={() => choose({ city })}
    />
  )
}
