/*
 * Describes how a report travels through the outbox: how it is stored, posted, announced and given
 * back after a refusal. The sheet adds a report and closes, and the outbox takes it from there.
 * After a refusal, the member's words go back to the draft, and the returned location reopens the
 * sheet with the same thing and reason.
 */
import { plural } from '@/core/l10n/texts'
import { isMissing } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { courierBy } from '@/core/outbox/courier_by'
import { halfWrittenProvider } from '@/core/outbox/half_written'
import type { ParcelKind } from '@/core/outbox/parcel'
import { provider } from '@/platform/container/container'
import { type Report, type Reported, readReport, writeReport } from '../domain/report'
import { reportOf } from './report_of'

/** The words that a member is writing about a thing to report. */
export const reportWordsProvider = ({ target, id }: Reported) => halfWrittenProvider(`report/${target}/${id}`)

/**
 * Stored and sent in the same form: the writer makes both the kept copy and the body of the
 * request.
 */
export const reportParcels: ParcelKind<Report, void> = {
  name: 'report',
  counted: {
    en: n => plural(n, { one: `${n} report`, other: `${n} reports` }),
    // Russian needs three forms: 1 жалоба, 2 жалобы, 5 жалоб.
    ru: n => plural(n, { one: `${n} жалоба`, few: `${n} жалобы`, many: `${n} жалоб` }),
  },
  read: readReport,
  write: writeReport,
  courier: courierBy((api, { id: idempotencyKey, content }) =>
    api.send('POST', path`/reports`, { body: writeReport(content), idempotencyKey }),
  ),
  end: provider('reportsArrived', ref => ({
    // The details are split off so that they don't end up in the address that is returned.
    refused({ content: { details, ...report }, failure }) {
      // The reported thing is gone. Without words of the member there is nothing to give back.
      if (details === undefined && isMissing(failure)) return {}
      // Goes to the draft under the same target and id that the sheet reads, so the member finds
      // the text there again.
      if (details !== undefined) ref.read(reportWordsProvider(report).controller).takeBack({ text: details })
      return { location: reportOf(report) }
    },
  })),
  arrivedText: {
    en: 'Report sent. Our moderators will review it.',
    ru: 'Жалоба отправлена. Модераторы её рассмотрят.',
  },
}
