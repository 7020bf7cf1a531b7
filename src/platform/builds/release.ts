/** One build of the app, as it lies on a server. Its list of files is at `url`. */
export interface Release {
  /** Grows with every build that is given out. */
  readonly versionCode: number
  readonly versionName: string
  readonly url: string
  /** In bytes: the size of all listed files together. */
  readonly size: number
  /** The digest of the list, which knows that of each file. The phone names the build by it. */
  readonly sha256: string
}

/** How far the phone's copy of a release is. */
export type CopyState =
  /** With a pause, the copy waits: for the network, or to ask a server again. */
  | { readonly status: 'running'; readonly received: number; readonly pause?: 'network' | 'retry' }
  | { readonly status: 'complete'; readonly received: number }
  /** A number is what the server answered; "full": the phone has no room. */
  | { readonly status: 'failed'; readonly received: number; readonly reason: number | 'damaged' | 'full' }

/** What a page may ask of the service worker, each with its answer. */
export interface BuildOrders {
  /** The releases that are being copied, or were and wait for their turn. */
  copies(): Release[]
  /** Begins, or goes on where it stopped, and answers at once. */
  copy(release: Release): CopyState
  /** Stops it, and gives its room back. */
  drop(release: Release): void
  /** From now on the app starts with this build. Fails if one byte of it is wrong; "full": the phone has no room. */
  choose(release: Release): 'full' | undefined
  /** The page of this build runs. Tells the version that did not, if the worker had to go back. */
  started(versionCode: number): string | undefined
  /** Whether this was the last release that the phone started in vain. */
  hasFailed(release: Release): boolean
}

export type BuildOrder = {
  [Name in keyof BuildOrders]: { name: Name; args: Parameters<BuildOrders[Name]> }
}[keyof BuildOrders]
