/*
 * Reads from the service's JSON where the bytes of a file and of its thumbnail go. A target that
 * carries `parts` is sent piece by piece, any other whole with its own headers, and the sender
 * tells the two apart by whether `parts` is there.
 */
import type { Json } from '@/core/json'

interface Part {
  /** Counted from 1, as the service counts parts. */
  readonly number: number
  /**
   * The sender skips such a part, but still counts its bytes as progress.
   */
  readonly done: boolean
  readonly url: string
}

/** Where the storage takes one file: whole, or in parts. */
export type UploadTarget =
  | { readonly url: string; readonly headers: Readonly<Record<string, string>> }
  | { readonly parts: readonly Part[]; readonly partSizeBytes: number }

export interface UploadPlan {
  readonly upload: UploadTarget
  readonly thumbnailUpload?: UploadTarget
}

export function readUploadPlan(json: Json): UploadPlan {
  const thumbnailUpload = json.optional.object('thumbnailUpload', readTarget)
  return { upload: json.object('upload', readTarget), ...(thumbnailUpload && { thumbnailUpload }) }
}

function readTarget(json: Json): UploadTarget {
  const parts = json.optional.list('parts', readPart)
  if (parts) return { parts, partSizeBytes: json.integer('partSizeBytes') }
  const headers = json.object('headers')
  return {
    url: json.text('url'),
    headers: Object.fromEntries(headers.keys.map(name => [name, headers.text(name)])),
  }
}

const readPart = (json: Json): Part => ({
  number: json.integer('number'),
  done: json.boolean('done'),
  url: json.text('url'),
})
