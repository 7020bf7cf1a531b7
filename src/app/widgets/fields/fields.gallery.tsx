/*
 * Shows the form fields in three groups: texts, a growing area, and choices. Fields that can be
 * tried out sit in small components that hold the value in state, pass it down and take each
 * change back, since the fields themselves are controlled. The date pickers have fixed values and
 * a click that does nothing.
 */
import { Calendar } from 'lucide-react'
import { type ComponentProps, useState } from 'react'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { PickerField, SelectField } from './picker_field'
import { Segments } from './segments'
import { TextArea, TextField } from './text_field'

/**
 * `value` and `onChanged` are left out of the props because the state here supplies both.
 * Everything else goes on to `TextField`.
 */
function Text({
  text = '',
  ...field
}: { text?: string } & Omit<ComponentProps<typeof TextField>, 'value' | 'onChanged'>) {
  // `text` is only the starting value: a later change of the prop would not reach the field.
  const [value, change] = useState(text)
  return <TextField {...field} value={value} onChanged={change} />
}

function Lines() {
  // Two lines fill `minLines` exactly, so the area grows with the third line and stops growing
  // after the fourth.
  const [value, change] = useState('Первая строка\nВторая строка')
  return (
    <TextArea label="О себе" minLines={2} maxLines={4} maxLength={150} value={value} onChanged={change} />
  )
}

function Choices() {
  // Undefined is an option here, not a missing choice: `SelectField` finds "Prefer not to say" for
  // it, so the field looks filled from the beginning.
  const [country, choose] = useState<string>()
  const [gender, setGender] = useState<string | undefined>('f')
  // `Segments` reports a tap on the chosen option too, which is what makes clearing possible: with
  // 'f' chosen, tapping 'f' sets undefined, and tapping 'm' sets 'm'.
  return (
    <>
      <SelectField
        label="Nationality (optional)"
        options={[
          { value: undefined, label: 'Prefer not to say' },
          { value: 'other', label: 'Other' },
        ]}
        value={country}
        onChanged={choose}
      />
      <Segments
        label="Gender"
        options={[
          { value: 'm', label: 'Мужской' },
          { value: 'f', label: 'Женский' },
        ]}
        value={gender}
        onChanged={next => setGender(next === gender ? undefined : next)}
      />
    </>
  )
}

const form = { padding: 16 }

/**
 * With `maxLength` and no `countFrom`, the count shows from zero on; a prefix isn't counted, so
 * "maria" behind "@" gives 5/30.
 */
export default {
  texts: (
    <div style={form}>
      <Text label="Email" inputMode="email" />
      <Text label="Name" text="Мария Петрова" maxLength={40} />
      <Text
        label="Username"
        prefix="@"
        text="maria"
        maxLength={30}
        help="Потом его можно менять раз в 14 дней"
      />
      <Text
        label="Username"
        prefix="@"
        text="admin"
        error="This username is reserved for the service. Choose another one"
      />
      <Text label="Invitation code" error="Enter the code" />
      <Text label="Name" text="Cannot be changed" disabled />
      <Text label="Причина санкции, которую увидит пользователь" />
      <Text label="Причина санкции, которую увидит пользователь" text="Спам" />
    </div>
  ),
  lines: (
    <div style={form}>
      <Lines />
    </div>
  ),
  choices: (
    <Phone height={520}>
      <div style={form}>
        <PickerField label="Date of birth" value={undefined} icon={<Calendar />} onClick={() => {}} />
        <PickerField
          label="Date of birth"
          value="29 февраля 2004 г."
          icon={<Calendar />}
          onClick={() => {}}
        />
        <PickerField
          label="Date of birth"
          value={undefined}
          error="Enter your date of birth"
          onClick={() => {}}
        />
        <Choices />
      </div>
    </Phone>
  ),
} satisfies Gallery
