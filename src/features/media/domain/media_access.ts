import { type Json, parseTime, present } from '@/core/json'

/** What all media of the service have. */
export interface MediaAccess {
  readonly id: string
  /** Signed: good until `expiresAt`, or for ever without it. */
  readonly url: string
  readonly expiresAt?: Date
}

export function readMediaAccess(json: Json): MediaAccess {
  // Only a null says that the address is good for ever: a service that forgets to tell is at fault.
  const expiresAt = json.value('expiresAt', 'date and time or null', value =>
    value === null ? 'never' : parseTime(value),
  )
  return present({
    id: json.text('id'),
    url: json.text('url'),
    expiresAt: expiresAt === 'never' ? undefined : expiresAt,
  })
}
