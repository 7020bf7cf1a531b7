import { provider } from '../container/container'

declare global {
  interface Navigator {
    /** Chromium alone has it, and names only what the web manifest lists. */
    getInstalledRelatedApps?(): Promise<readonly { readonly id?: string }[]>
  }
}

/** Whether the phone has an app of that id. Where the browser doesn't tell, it has none. */
export const isAppInstalledProvider = provider(
  'isAppInstalled',
  () => async (id: string) =>
    (await navigator.getInstalledRelatedApps?.())?.some(app => app.id === id) ?? false,
)
