/*
 * Shows a city as a field that opens a sheet to choose another. With an id, the name comes from
 * the city loaded by that id; without one, the fallback name is shown along with a request to
 * confirm it. Both ways end in the same inner field, which passes a choice made in the sheet on to
 * the caller.
 */
import { MapPin } from 'lucide-react'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { PickerField } from '@/app/widgets/fields/picker_field'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useWatch } from '@/platform/container/react'
import type { City } from '../domain/city'
import { cityByIdProvider } from './city_by_id'
import { type CityChoice, CityPicker } from './city_picker'

const fieldTexts = texts({
  en: { choose: 'Choose a city', confirm: 'Confirm your city by choosing it from the list' },
  ru: { choose: 'Выбрать город', confirm: 'Уточните город: выберите его из списка' },
})

interface CityFieldProps {
  label: string
  cityId: number | undefined
  /** The name to show for a city without an id, or until the city with the id has loaded. */
  fallbackName: string | undefined
  onChanged: (city: City | undefined) => void
  disabled?: boolean
}

/** A city of the service's directory, never typed freely. */
export function CityField({ cityId, fallbackName, ...field }: CityFieldProps) {
  // The branch picks between two components because the hook that loads a city needs an id and
  // can't be called conditionally.
  return cityId === undefined ? (
    <Field {...field} cityId={cityId} name={fallbackName} mustConfirm={fallbackName !== undefined} />
  ) : (
    <KnownCity {...field} cityId={cityId} fallbackName={fallbackName} />
  )
}

function KnownCity({ cityId, fallbackName, ...field }: CityFieldProps & { cityId: number }) {
  // Only the name is selected. It is undefined until the city is there, and the fallback stands
  // in.
  const name = useWatch(cityByIdProvider(cityId), ({ value }) => value?.name)
  return <Field {...field} cityId={cityId} name={name ?? fallbackName} />
}

interface FieldProps extends Omit<CityFieldProps, 'fallbackName'> {
  name: string | undefined
  mustConfirm?: boolean
}

function Field({ cityId, name, mustConfirm, onChanged, ...field }: FieldProps) {
  const t = useTexts(fieldTexts)
  const { showAppSheet } = useDialogs()
  const pick = async () => {
    const choice = await showAppSheet<CityChoice>(choose => <CityPicker chosenId={cityId} choose={choose} />)
    // Choosing no city gives an empty object, which is truthy, so onChanged gets undefined.
    // Without any choice object nothing changes.
    if (choice) onChanged(choice.city)
  }
  return (
    <PickerField
      {...field}
      value={name ?? t.choose}
      help={mustConfirm ? t.confirm : undefined}
      icon={<MapPin aria-hidden="true" />}
      onClick={pick}
    />
  )
}
