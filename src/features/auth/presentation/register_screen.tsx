/*
 * Connects the registration form to the login flow, the pending invitation and the profile limits,
 * and draws it. RegisterScreen reads these from their providers and hands plain values and
 * callbacks to RegisterView, which holds no form state of its own. An edit goes up as a part of
 * the form and comes back through the form prop; sending goes through submitForm, which checks
 * before it registers. When the service refuses, the subject of the refusal decides where the
 * message stands and what the button at the bottom does.
 */
import { Button } from '@/app/widgets/button/button'
import { Form } from '@/app/widgets/fields/form'
import { SelectField } from '@/app/widgets/fields/picker_field'
import { Segments } from '@/app/widgets/fields/segments'
import { TextField } from '@/app/widgets/fields/text_field'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { userFacingMessage } from '@/core/errors/user_facing_error'
import { countedTexts } from '@/core/l10n/counted_texts'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { CityField } from '@/features/cities/presentation/city_field'
import { type ProfileLimits, profileLimitsProvider } from '@/features/profile/domain/profile_limits'
import { UsernameField } from '@/features/profile/presentation/own/username_field'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { emailLocation, inviteCodeLocation } from '../auth_locations'
import type { Gender, Nationality } from '../domain/new_account'
import { BirthDateField } from './birth_date_field'
import { fieldErrors } from './field_errors'
import { type FormChange, type LoginFlowState, type LoginRefusal, loginFlowProvider } from './login_flow'
import { pendingInvitationProvider } from './pending_invitation_controller'
import styles from './register_screen.module.css'
import { subjectOf, submitForm } from './registration'

const registerTexts = texts({
  en: {
    title: 'New account',
    needInvitation: 'You need an invitation to create an account.',
    enterCode: 'Enter invitation code',
    name: 'Name',
    gender: 'Gender',
    male: 'Male',
    female: 'Female',
    nationality: 'Nationality (optional)',
    unsaid: 'Prefer not to say',
    roma: 'Roma man / Roma woman',
    otherNationality: 'Other',
    city: 'City (optional)',
    confirmAddress: 'Confirm email',
    create: 'Create an account',
  },
  ru: {
    title: 'Новый аккаунт',
    needInvitation: 'Чтобы создать аккаунт, нужно приглашение.',
    enterCode: 'Ввести код приглашения',
    name: 'Имя',
    gender: 'Пол',
    male: 'Мужской',
    female: 'Женский',
    nationality: 'Национальность (необязательно)',
    unsaid: 'Не указывать',
    roma: 'Цыган / Цыганка',
    otherNationality: 'Другая',
    city: 'Город (необязательно)',
    confirmAddress: 'Подтвердить почту',
    create: 'Создать аккаунт',
  },
})

export default function RegisterScreen() {
  const { nav } = usePage()
  const flow = useOperations(loginFlowProvider)
  const { form, isChecked, running, refusal } = useWatch(loginFlowProvider)
  // Busy is asked first, so an invitation still being looked for counts as 'looking' even if a
  // value is already there. That state shows no call for an invitation, yet it keeps the create
  // button disabled.
  const invitation = useWatch(pendingInvitationProvider, ({ value, busy }) =>
    busy ? 'looking' : value ? 'inHand' : 'missing',
  )
  const limits = useWatch(profileLimitsProvider)
  // Whatever request is running makes the form busy, but a refusal is let through when it belongs
  // to 'register'. One left by another request of the same flow would otherwise appear here as if
  // the form had been refused.
  return (
    <RegisterView
      form={form}
      isChecked={isChecked}
      isLoading={running !== undefined}
      refusal={refusal?.request === 'register' ? refusal : undefined}
      limits={limits}
      invitation={invitation}
      change={part => flow.change(part)}
      submit={() => submitForm(flow, limits)}
      enterCode={() => void nav.push(inviteCodeLocation())}
      confirmAddress={() => nav.go(emailLocation())}
    />
  )
}

/**
 * What the view needs from outside. The form and isChecked keep the types of the flow state, so
 * the two cannot drift apart.
 */
interface RegisterViewProps extends Pick<LoginFlowState, 'form' | 'isChecked'> {
  isLoading: boolean
  /**
   * Carries the form as it was sent besides the error, so that a message can be tied to the value
   * that was refused.
   */
  refusal: LoginRefusal | undefined
  limits: ProfileLimits
  /**
   * Just 'inHand' allows sending; just 'missing' shows the block that asks for a code.
   */
  invitation: 'looking' | 'inHand' | 'missing'
  /**
   * Takes the changed fields alone. The receiver has to merge them into the form it passes back,
   * or the other fields would be lost.
   */
  change: (part: FormChange) => void
  submit: () => Promise<void>
  enterCode: () => void
  confirmAddress: () => void
}

/**
 * Draws the form from its props alone, so any state can be shown by passing it in.
 */
export function RegisterView({
  limits,
  invitation,
  change,
  submit,
  enterCode,
  confirmAddress,
  form,
  isChecked,
  isLoading,
  refusal,
}: RegisterViewProps) {
  const t = useTexts(registerTexts)
  const counted = useTexts(countedTexts)
  const l10n = useLocalizations()
  // Problems that belong to a field, both those found by the check and those the service named.
  // Until isChecked is set, empty fields are not reported.
  const errors = fieldErrors(l10n, limits, form, { isChecked, refusal })
  // Undefined without a refusal. 'username' and 'birthDate' are told at their fields through
  // errors, 'invitation' in the block at the top, 'address' and 'nothing' above the button. An
  // invitation refusal is therefore no longer shown once another invitation is in hand.
  const subject = refusal && subjectOf(refusal)

  // Choosing the gender that is already set clears it: with 'male' in the form, 'male' again sends
  // undefined. The city field is disabled while a request runs, but the others are not, so the
  // form may differ from what was sent by the time the answer comes. After an 'address' refusal
  // the submit button gives way to one that leads back to confirming the email, because sending
  // again would not help before that.
  return (
    <>
      <TopBar title={t.title} />
      <Form takesFocus onSubmit={submit}>
        {invitation === 'missing' && (
          <div className={styles.invitation} data-problem>
            <p role="alert">
              {subject === 'invitation' ? userFacingMessage(l10n, refusal?.error) : t.needInvitation}
            </p>
            <Button kind="outlined" onClick={enterCode}>
              {t.enterCode}
            </Button>
          </div>
        )}
        <TextField
          label={t.name}
          value={form.displayName}
          onChanged={displayName => change({ displayName })}
          error={errors.displayName}
          maxLength={limits.displayNameMax}
          autoCapitalize="words"
          autoComplete="name"
          enterKeyHint="next"
        />
        <UsernameField
          limits={limits}
          value={form.username}
          onChanged={username => change({ username })}
          error={errors.username}
          help={counted.usernameChangeLater(limits.usernameChangeDays)}
        />
        <BirthDateField
          value={form.birthDate}
          onChanged={birthDate => change({ birthDate })}
          error={errors.birthDate}
        />
        <div className={styles.gender} data-problem={errors.gender && true}>
          <p aria-hidden="true">{t.gender}</p>
          <Segments<Gender>
            label={t.gender}
            options={[
              { value: 'male', label: t.male },
              { value: 'female', label: t.female },
            ]}
            value={form.gender}
            onChanged={gender => change({ gender: gender === form.gender ? undefined : gender })}
          />
          <p aria-live="polite">{errors.gender}</p>
        </div>
        <SelectField<Nationality | undefined>
          label={t.nationality}
          options={[
            { value: undefined, label: t.unsaid },
            { value: 'roma', label: t.roma },
            { value: 'other', label: t.otherNationality },
          ]}
          value={form.nationality}
          onChanged={nationality => change({ nationality })}
        />
        <CityField
          label={t.city}
          cityId={form.city?.id}
          fallbackName={form.city?.name}
          onChanged={city => change({ city })}
          disabled={isLoading}
        />
        {refusal && (subject === 'nothing' || subject === 'address') && (
          <p className={styles.refusal} role="alert">
            {userFacingMessage(l10n, refusal.error)}
          </p>
        )}
        <div className={styles.send}>
          {subject === 'address' ? (
            <Button onClick={confirmAddress}>{t.confirmAddress}</Button>
          ) : (
            <Button type="submit" disabled={invitation !== 'inHand'} busy={isLoading}>
              {t.create}
            </Button>
          )}
        </div>
      </Form>
    </>
  )
}
