/*
 * Lets staff compose a sanction for one member, queue it in the outbox and close the sheet. The
 * draft is derived from the fields and the rules on each render, and without one nothing can be
 * sent. Applying runs in a fixed order: add the parcel, clear the note of a refused sanction,
 * close the page.
 */
import { useState } from 'react'
import { Button } from '@/app/widgets/button/button'
import { Form } from '@/app/widgets/fields/form'
import { useUserActions } from '@/core/errors/react'
import { Json } from '@/core/json'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { ownOutboxProvider } from '@/core/outbox/own_outbox'
import { localStoreProvider } from '@/core/storage/account_stores'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { readSanctionDraft } from '../domain/case_decision'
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
  const { nav, page } = usePage()
  const { runUserAction } = useUserActions()
  const rules = useWatch(sanctionRulesProvider)
  const outbox = useWatch(ownOutboxProvider)
  const store = useWatch(localStoreProvider)
  // The initializer is a function, so the store is read once, when the sheet opens, and not on
  // each render.
  const [fields, setFields] = useState((): SanctionFields => {
    const refused = store.noted(refusedSanction(memberId))
    return refused ? fieldsOf(readSanctionDraft(Json.of(refused))) : { ...emptySanction, type: 'warning' }
  })
  // Made once for each opened sheet, so pressing the button again after a failure adds the parcel
  // under the same id.
  const [parcelId] = useState(() => crypto.randomUUID())
  const sanction = sanctionFrom(fields, rules)
  const apply = async () => {
    if (!sanction) return
    // Awaited before the note is cleared: if adding fails, the noted sanction remains and the
    // sheet stays open with its fields.
    await outbox.add(sanctionParcels, { memberId, sanction }, { id: parcelId })
    store.note(refusedSanction(memberId), undefined)
    nav.close(page)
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
