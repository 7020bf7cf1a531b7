import { provider, type Ref } from '@/platform/container/container'
import { meProvider } from '../auth/me'
import type { JsonObject } from '../json'
import { countedSettings } from '../l10n/counted_texts'
import type { ApiPath } from '../network/api_path'
import { courierBy } from './courier_by'
import { watchWaiting } from './own_outbox'
import type { Parcel, ParcelKind } from './parcel'

interface Options<Change> extends Pick<ParcelKind<Change>, 'name' | 'read' | 'write' | 'lineOf'> {
  readonly request: readonly [method: 'PUT' | 'PATCH', path: ApiPath]
  /** The screen with this setting, to which a refusal leads. */
  readonly location: string
  /** Called when the change has arrived or was refused. */
  readonly settled?: (ref: Ref, change: Change) => void
}

/** A setting that belongs to the member's own record: the service answers with what has changed there. */
export const ownRecordParcels = <Change extends object>({
  request: [method, path],
  location,
  settled,
  ...kind
}: Options<Change>): ParcelKind<Change, JsonObject> => ({
  ...kind,
  counted: countedSettings,
  courier: courierBy((api, { id: idempotencyKey, content }) =>
    api.send(method, path, { body: kind.write(content), idempotencyKey, read: json => json.raw }),
  ),
  end: provider(`${kind.name}Arrived`, ref => {
    const me = ref.watch(meProvider.controller)
    return {
      arrived({ content }, changed) {
        me.merge(changed)
        settled?.(ref, content)
      },
      refused({ content }) {
        void me.refreshQuietly()
        settled?.(ref, content)
        return { location }
      },
    }
  }),
})

const together = <Change>(parcels: readonly Parcel<Change>[]): Partial<Change> =>
  Object.assign({}, ...parcels.map(({ content }) => content))

/** The changes of one kind that are still on their way, once they are known. They lie over the member's record. */
export const wantedProvider = <Change extends object>(kind: ParcelKind<Change, JsonObject>) =>
  provider(`${kind.name}Wanted`, (ref): Partial<Change> | undefined => {
    const waiting = watchWaiting(ref, kind)
    return waiting && together(waiting)
  })

/** The same while they are just leaving. Once one of them has to wait for the line, all can be changed again. */
export const leavingProvider = <Change extends object>(kind: ParcelKind<Change, JsonObject>) =>
  provider(`${kind.name}Leaving`, (ref): Partial<Change> => {
    const waiting = watchWaiting(ref, kind) ?? []
    return waiting.some(each => each.doubtfulSince) ? {} : together(waiting)
  })

/** Whether an earlier change need not be sent any more, since this one sets the same. */
export const repeals =
  <Change extends object>(change: Change) =>
  (earlier: Change) =>
    Object.keys(earlier).every(key => key in change)
