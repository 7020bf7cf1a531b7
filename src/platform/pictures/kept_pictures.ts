export interface PictureOwners {
  /** Whose pictures are shown from now on. Without an owner they are shown and not kept. */
  readonly current?: string
  /** The only ones whose pictures stay on the phone. Absent: all. */
  readonly remaining?: readonly string[]
}

/** Tells the service worker, which keeps pictures for later visits, each account's apart. */
export async function keepPicturesFor(owners: PictureOwners): Promise<void> {
  const registration = await globalThis.navigator?.serviceWorker?.ready
  registration?.active?.postMessage(owners)
}
