/*
 * Shows the name of the current background with a preview below it, and lets it be changed in a
 * sheet. The field keeps no state of its own: the sheet's answer goes to the parent through
 * `onChanged`, and the name and the preview change only when the parent passes a new `value`.
 */
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { PickerField } from '@/app/widgets/fields/picker_field'
import { useTexts } from '@/core/l10n/react'
import { type ProfileBackground, profileBackgroundNames } from '@/features/people/domain/profile_background'
import { BackgroundView } from '../background_view'
import { BackgroundPicker, backgroundTexts } from './background_picker'
import styles from './backgrounds.module.css'

interface ProfileBackgroundFieldProps {
  value: ProfileBackground
  onChanged: (background: ProfileBackground) => void
  disabled: boolean
}

/** Picks a background: one that costs nothing, or the live one that the member has now. */
export function ProfileBackgroundField({ value, onChanged, disabled }: ProfileBackgroundFieldProps) {
  const t = useTexts(backgroundTexts)
  const names = useTexts(profileBackgroundNames)
  const { showAppSheet } = useDialogs()
  const pick = async () => {
    const picked = await showAppSheet<ProfileBackground>(choose => (
      <BackgroundPicker current={value} choose={choose} />
    ))
    // A sheet that ends without a choice gives nothing here, and the parent then hears nothing and
    // keeps its value.
    if (picked) onChanged(picked)
  }
  return (
    <>
      <PickerField label={t.background} value={names[value]} disabled={disabled} onClick={pick} />
      <div className={styles.preview}>
        <BackgroundView background={value} />
      </div>
    </>
  )
}
