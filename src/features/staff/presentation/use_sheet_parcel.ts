import { useEffect, useState } from 'react'
import { ownOutboxProvider } from '@/core/outbox/own_outbox'
import type { ParcelKind } from '@/core/outbox/parcel'
import { localStoreProvider } from '@/core/storage/account_stores'
import { readNoted } from '@/core/storage/later_forms'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'

/**
 * For a sheet whose content is sent as one parcel. `refusedAt`: where the parcel is noted if the service refuses it.
 * The sheet then opens with it once more: whoever closes that doesn't want it any more.
 */
export function useSheetParcel<Content>(kind: ParcelKind<Content, void>, refusedAt: string) {
  const { nav, page } = usePage()
  const outbox = useWatch(ownOutboxProvider)
  const store = useWatch(localStoreProvider)
  const [noted] = useState(() => store.noted(refusedAt))
  const [refused] = useState(() => readNoted(store, refusedAt, kind.read))
  useEffect(
    () => () => {
      // Another parcel may have been refused since, which is noted in the same place.
      if (refused && JSON.stringify(store.noted(refusedAt)) === JSON.stringify(noted))
        store.note(refusedAt, undefined)
    },
    [store, refusedAt, noted, refused],
  )
  // One id for the sheet: however often "Send" is pressed, it is one parcel.
  const [id] = useState(() => crypto.randomUUID())
  const send = async (content: Content) => {
    await outbox.add(kind, content, { id })
    nav.close(page)
  }
  return { refused, send }
}
