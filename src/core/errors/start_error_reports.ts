import { listenToUncaughtErrors } from '@/platform/page/uncaught_errors'
import { wait } from '@/platform/time/timers'
import { appVersion } from '../config/app_build'
import type { AppConfig } from '../config/app_config'
import { type ErrorReporter, type RequestTrace, replaceReporter, reporter } from './reporter'

/** Hears of failures that nobody caught, and reports all to wherever the build says. */
export function startErrorReports({ errorReportAddress }: AppConfig): void {
  // To the service of the reports, "fatal" means an app that broke down. A page lives on.
  const fatal = !errorReportAddress
  listenToUncaughtErrors(error => reporter.reportError(error, 'uncaught', { fatal }))
  // Tested by its full name, so that a build without an address leaves the client out.
  if (import.meta.env.VITE_ERROR_REPORT_ADDRESS && errorReportAddress) void reportTo(errorReportAddress)
}

async function reportTo(address: string) {
  const waiting: ((to: ErrorReporter) => void)[] = []
  const local = replaceReporter({
    reportError: (...report) => waiting.push(to => to.reportError(...report)),
    recordMessage: message => waiting.push(to => to.recordMessage(message)),
    setIdentity: id => waiting.push(to => to.setIdentity(id)),
    traceRequest(name, requestId) {
      const begun = new Date()
      const trace = new Promise<RequestTrace | undefined>(resolve => {
        waiting.push(to => resolve(to.traceRequest(name, requestId, begun)))
      })
      const end: RequestTrace['end'] = (outcome, ended = new Date()) =>
        void trace.then(known => known?.end(outcome, ended))
      return { headers: {}, end }
    },
  })
  // Loaded later, so as not to hold up the first screen.
  await wait(2000)
  const next = await import('./remote_reporter').then(
    ({ remoteReporter }) => remoteReporter(address, appVersion),
    () => local,
  )
  replaceReporter(next)
  for (const report of waiting) report(next)
}
