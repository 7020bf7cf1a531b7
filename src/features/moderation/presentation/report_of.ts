import { type Json, present } from '@/core/json'
import { apiName } from '@/core/network/api_enum'
import { type Report, type Reported, readReported, writeReported } from '../domain/report'
import { reportReasons } from '../domain/report_reason'
import { reportLocation } from '../moderation_locations'

/** The thing to report, with the reason that was chosen before if the service has refused that report. */
type Asked = Reported & Partial<Pick<Report, 'reason'>>

/** Where the member says what is wrong with this. */
export const reportOf = ({ reason, ...reported }: Asked) =>
  `${reportLocation()}?${new URLSearchParams({ ...writeReported(reported), ...(reason && { reason: apiName(reason) }) })}`

/** What the query of such a location says. */
export const readAsked = (json: Json): Asked =>
  present({ ...readReported(json), reason: json.optional.enum('reason', reportReasons) })
