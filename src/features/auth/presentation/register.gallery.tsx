/*
 * Shows the registration form in the states a user can meet, without a network or a login flow
 * behind it. Register keeps the form in its own state, so the fields can be typed in, while
 * sending and leaving the page do nothing. The refused states come from one helper that builds a
 * real ApiException, so texts and their places are chosen by the same code as in the app.
 */
import { type ComponentProps, useState } from 'react'
import { ApiException } from '@/core/network/api_exception'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { profileLimits } from '@/gallery/samples'
import { emptyForm, type RegistrationForm } from '../domain/registration_form'
import { RegisterView } from './register_screen'

const maria: RegistrationForm = {
  displayName: 'Мария Петрова',
  username: 'maria',
  birthDate: '25.12.1990',
  gender: 'female',
  nationality: 'roma',
}

/**
 * The given state is spread last, so it wins over the defaults: 'invitation expired' turns
 * "inHand" into "missing" this way.
 */
function Register({ form: first = emptyForm, ...state }: Partial<ComponentProps<typeof RegisterView>>) {
  const [form, change] = useState(first)
  const nothing = () => {}
  return (
    <Phone height={900}>
      <RegisterView
        limits={profileLimits}
        invitation="inHand"
        form={form}
        isChecked={false}
        isLoading={false}
        refusal={undefined}
        change={part => change({ ...form, ...part } as RegistrationForm)}
        submit={async () => {}}
        enterCode={nothing}
        confirmAddress={nothing}
        {...state}
      />
    </Phone>
  )
}

/**
 * The same form is shown and refused, since a username refusal holds just as long as the field
 * still has the refused value.
 */
const refused = (code: string) => ({
  form: maria,
  isChecked: true,
  refusal: {
    request: 'register' as const,
    form: maria,
    error: new ApiException({ code, details: { minAge: 18 } }),
  },
})

export default {
  empty: <Register />,
  'filled in': <Register form={maria} />,
  'sent empty': <Register isChecked />,
  'username reserved': <Register {...refused('username_reserved')} />,
  'invitation expired': <Register {...refused('invite_expired')} invitation="missing" />,
  'too late': <Register {...refused('registration_expired')} />,
  'on its way': <Register form={maria} isLoading />,
} satisfies Gallery
