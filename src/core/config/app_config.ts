import { provider } from '@/platform/container/container'

/** What is settled when the app is built. */
export interface AppConfig {
  /** Where the service is, as in "https://tavo.test". */
  readonly apiBase: string
  /** Where failures are reported to. Without it they stay on the phone. */
  readonly errorReportAddress?: string
}

interface BuildSettings {
  readonly VITE_API_BASE?: string
  readonly VITE_ERROR_REPORT_ADDRESS?: string
}

/** The service is where the app came from, unless the build says otherwise. */
export function readAppConfig(settings: BuildSettings, ownOrigin: string): AppConfig {
  const service = new URL(settings.VITE_API_BASE || ownOrigin)
  const { origin } = service
  if (!isSecure(service)) throw new Error(`Tokens travel by https only, not to ${origin}`)
  const errorReportAddress = settings.VITE_ERROR_REPORT_ADDRESS
  return { apiBase: origin, ...(errorReportAddress && { errorReportAddress }) }
}

/** Whether nobody on the way can read or change what comes from there: by https, or from this machine. */
export function isSecure({ protocol, hostname }: URL): boolean {
  const isLoopback = /^(localhost|127\.\d+\.\d+\.\d+|\[::1\])$/.test(hostname)
  return protocol === 'https:' || (protocol === 'http:' && isLoopback)
}

export const appConfigProvider = provider<AppConfig>('appConfig', () => {
  throw new Error('appConfigProvider must be overridden')
})
