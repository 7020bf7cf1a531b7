/*
 * Shows the reasons as rows, and for "Something else" a form for the member's own words. The thing
 * to report comes from the page's query, perhaps with a reason that was refused before. Either way
 * ends in the same function, which puts the report into the outbox and then closes the sheet. The
 * words live in a draft outside the sheet, keyed by target and id, so a refused report can put
 * them back.
 */
import { ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/app/widgets/button/button'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { Form } from '@/app/widgets/fields/form'
import { TextArea } from '@/app/widgets/fields/text_field'
import { ListRow } from '@/app/widgets/rows/list_row'
import { useUserActions } from '@/core/errors/react'
import { Json } from '@/core/json'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { ownOutboxProvider } from '@/core/outbox/own_outbox'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { moderationLimitsProvider } from '../domain/moderation_limits'
import type { Report, Reported } from '../domain/report'
import { reportReasonLabel, reportReasons } from '../domain/report_reason'
import { readAsked } from './report_of'
import { reportParcels, reportWordsProvider } from './report_parcels'

const sheetTexts = texts({
  en: {
    why: 'Why are you reporting this?',
    what: "What's wrong?",
    hint: 'Describe it briefly',
    send: 'Send',
  },
  ru: { why: 'Почему вы жалуетесь?', what: 'Что не так?', hint: 'Опишите коротко', send: 'Отправить' },
})

/** Asks what is wrong with a thing, and sends it to the moderators. */
export default function ReportSheet() {
  const t = useTexts(sheetTexts)
  const l10n = useLocalizations()
  const { nav, page } = usePage()
  const outbox = useWatch(ownOutboxProvider)
  // Read once, when the sheet opens: later renders keep the same thing, even if the query were to
  // change.
  const [{ reason: refused, ...reported }] = useState(() =>
    readAsked(Json.of(Object.fromEntries(page.query))),
  )
  // Starts with the refused reason. If that was 'other', the form opens at once; if it was 'spam',
  // the list opens with that row marked.
  const [reason, choose] = useState(refused)
  // One id for the sheet: however often "Send" is pressed, it is one report.
  const [id] = useState(() => crypto.randomUUID())
  // Closes only after the outbox has taken the report. If adding fails, the sheet stays open and
  // nothing is lost from view.
  const send = async (why: Pick<Report, 'reason' | 'details'>) => {
    await outbox.add(reportParcels, { ...reported, ...why }, { id })
    nav.close(page)
  }
  // Only 'other' leads to the form, since every other row sends its reason without details.
  if (reason === 'other') return <Details reported={reported} send={details => send({ reason, details })} />
  return (
    <>
      <AppSheetHeader title={t.why} />
      {reportReasons.map(each => (
        <ListRow
          key={each}
          title={reportReasonLabel(l10n, each)}
          current={each === refused}
          trailing={<ChevronRight aria-hidden="true" />}
          onClick={() => (each === 'other' ? choose(each) : send({ reason: each }))}
        />
      ))}
    </>
  )
}

interface DetailsProps {
  reported: Reported
  /**
   * Gets the trimmed text. The draft waits for this promise, so it must reject when the report was
   * not taken.
   */
  send: (details: string) => Promise<void>
}

function Details({ reported, send }: DetailsProps) {
  const t = useTexts(sheetTexts)
  // The limit comes from the configuration, so the field follows the service's own maximum.
  const { reportDetailsMax } = useWatch(moderationLimitsProvider)
  // The operations and the text belong to the same draft: typing writes to it, and the field shows
  // what it holds. The button stays disabled while there are only blanks, so "   " can't be sent.
  const words = useOperations(reportWordsProvider(reported))
  const { text } = useWatch(reportWordsProvider(reported))
  const { runUserAction } = useUserActions()
  return (
    <>
      <AppSheetHeader title={t.what} />
      <Form onSubmit={() => runUserAction(() => words.send(({ text }) => send(text.trim())))}>
        <TextArea
          label={t.hint}
          value={text}
          onChanged={words.write}
          minLines={4}
          maxLines={5}
          maxLength={reportDetailsMax}
          autoCapitalize="sentences"
          autoFocus
        />
        <Button type="submit" disabled={text.trim() === ''}>
          {t.send}
        </Button>
      </Form>
    </>
  )
}
