/*
 * Shows the city field as a form may open it: with nothing, with an id alone, or with a name
 * alone.
 */
import { useState } from 'react'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { CityField } from './city_field'

function Field({ id, name }: { id?: number; name?: string }) {
  // Choosing no city sets this to undefined, which empties both the id and the name.
  const [city, choose] = useState<{ id?: number | undefined; name?: string | undefined } | undefined>({
    id,
    name,
  })
  return (
    <Phone height={700}>
      <div style={{ padding: 16 }}>
        <CityField label="City (optional)" cityId={city?.id} fallbackName={city?.name} onChanged={choose} />
      </div>
    </Phone>
  )
}

export default {
  'nothing chosen': <Field />,
  chosen: <Field id={105} />,
  'written long ago': <Field name="Нью-Васюки" />,
} satisfies Gallery
