import type { ApiPath } from '../network/api_path'

/** A picture of the service. Its address is signed, and good for a while only. */
export interface Picture {
  readonly url: string
  /** The record that tells the next address, and under which name. Absent: nobody here may read it. */
  readonly source?: { readonly path: ApiPath; readonly field: string }
}
