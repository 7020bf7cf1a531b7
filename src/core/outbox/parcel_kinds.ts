import { provider } from '@/platform/container/container'
import type { ParcelKind } from './parcel'

/** All kinds that the app knows. Nobody needs them before the first parcel: the app overrides it with their file. */
export const parcelKindsProvider = provider<() => Promise<readonly ParcelKind[]>>('parcelKinds', () => {
  throw new Error('parcelKindsProvider must be overridden')
})
