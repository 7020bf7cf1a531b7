import type { Breadcrumb, Event } from '@sentry/browser'
import { withoutNames } from './nameless_path'

/** The part of an address that may stand in a report: no names, no query. */
const ofAddress = (url: string) => withoutNames(url.split(/[?#]/, 1)[0]!)

const tokens = /\beyJ[\w-]+\.[\w-]+\.[\w-]+|(?<=\bBearer )\S+/gi
const queries = /\?[^\s"')]+|#[^\s"')]*=[^\s"')]*/g

const scrubText = (text: string) => withoutNames(text.replace(tokens, '[secret]').replace(queries, ''))

/** Errors quote addresses, and libraries note what they carry: nothing of that is trusted to be harmless. */
function scrub<T>(value: T): T
function scrub(value: unknown): unknown {
  if (typeof value === 'string') return scrubText(value)
  if (Array.isArray(value)) return value.map(item => scrub(item))
  if (typeof value !== 'object' || value === null) return value
  return Object.fromEntries(
    Object.entries(value).flatMap(([key, member]) =>
      /body|header|\.query$/i.test(key) ? [] : [[key, scrub(member)]],
    ),
  )
}

export function scrubEvent<E extends Event>(event: E): E {
  // `extra` holds a copy of whatever object was thrown; the metadata stays on the phone.
  const { request, extra, sdkProcessingMetadata, ...rest } = event
  const { url, method } = request ?? {}
  return {
    ...(scrub(rest) as E),
    // The app may have been opened by any link: whatever follows the host may be a code.
    ...(request && { request: { ...(url && { url: new URL(url).origin }), ...(method && { method }) } }),
    ...(sdkProcessingMetadata && { sdkProcessingMetadata }),
  }
}

export function scrubBreadcrumb(breadcrumb: Breadcrumb): Breadcrumb {
  if (breadcrumb.type !== 'http') return scrub(breadcrumb)
  const { data = {}, ...rest } = breadcrumb
  const { method, status_code, url } = data
  return { ...scrub(rest), data: { method, status_code, url: ofAddress(String(url)) } }
}
