/*
 * Lets staff compose a sanction for one member and send it as a parcel. The form's fields are the
 * only state of its own; each render derives the draft from them and the current rules, and the
 * button works only while there is a draft.
 */
import { useState } from 'react'
import { Button } from '@/app/widgets/button/button'
import { Form } from '@/app/widgets/fields/form'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useWatch } from '@/platform/container/react'
import { useUnfinished } from '@/platform/page/use_unfinished'
import { useSheetParcel } from '../use_sheet_parcel'
import { SanctionForm } from './sanction_form'
import { refusedSanction, sanctionParcels } from './sanction_parcels'
import {
  emptySanction,
  fieldsOf,
  type SanctionFields,
  sanctionFrom,
  sanctionRulesProvider,
} from './sanction_rules'

const sheetTexts = texts({ en: { apply: 'Apply' }, ru: { apply: 'Применить' } })

/** A sanction outside of any case. */
export default function NewSanctionSheet({ id: memberId }: { id: string }) {
  const t = useTexts(sheetTexts)
  const { runUserAction } = useUserActions()
  const rules = useWatch(sanctionRulesProvider)
  const { refused, send } = useSheetParcel(sanctionParcels, refusedSanction(memberId))
  // useState takes this value on the first render only, so later renders do not overwrite what is
  // being typed. With nothing refused, the form starts as a warning.
  const [fields, setFields] = useState<SanctionFields>(
    refused ? fieldsOf(refused.sanction) : { ...emptySanction, type: 'warning' },
  )
  // Only the reason counts as unfinished work; a changed type or number of days alone does not.
  useUnfinished(fields.reason !== '')
  const sanction = sanctionFrom(fields, rules)
  const apply = async () => {
    if (sanction) await send({ memberId, sanction })
  }
  return (
    <Form onSubmit={() => runUserAction(apply)}>
      <SanctionForm fields={fields} onChanged={setFields} />
      <Button type="submit" disabled={!sanction}>
        {t.apply}
      </Button>
    </Form>
  )
}
