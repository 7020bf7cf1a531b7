import { FormatError, type Json, present } from '@/core/json'

/** The code and the link that a member hands out. */
interface Invitation {
  readonly code: string
  readonly url: string
  readonly maxUses: number
  readonly uses: number
}

export interface MyInvite {
  /** How many people have joined with the member's invitations. */
  readonly joined: number
  /** How many people may join with them in all. */
  readonly max?: number
  /** Absent when nobody more may join. */
  readonly invitation?: Invitation
}

export type OpenInvite = MyInvite & { readonly invitation: Invitation }

export function readMyInvite(json: Json): MyInvite {
  const invite = present({
    joined: json.integer('joined'),
    max: json.optional.integer('max'),
    invitation: json.optional.object('invite', readInvitation),
  })
  const { joined, max, invitation } = invite
  if (!invitation && (max === undefined || joined < max))
    throw new FormatError('No invitation while people may still join')
  return invite
}

const readInvitation = (json: Json): Invitation => ({
  code: json.text('code'),
  url: json.url('url').href,
  maxUses: json.integer('maxUses'),
  uses: json.integer('uses'),
})

/** Writes a code in two halves, which are easier to read aloud. */
export function formatInviteCode(code: string): string {
  const half = Math.floor(code.length / 2)
  return `${code.slice(0, half)}-${code.slice(half)}`
}
