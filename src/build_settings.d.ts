/** Settings of each build, from the environment or a file `.env`. */
interface ImportMetaEnv {
  /** The origin of the service; the app's own when left out. */
  readonly VITE_API_BASE?: string
  /** Where failures are reported to: a DSN of a service that speaks Sentry's protocol. */
  readonly VITE_ERROR_REPORT_ADDRESS?: string
}

/** Made by `tools/licences/licences.ts` when the app is built. */
declare module 'virtual:licences' {
  const licences: readonly { readonly components: string; readonly text: string }[]
  export default licences
}
