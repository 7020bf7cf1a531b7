import { sameMembers } from '@/platform/container/same_members'
import { type Frame, wholeFrame } from './frame'

/** All that a member has made of a picture, in numbers and words. It does not know what lies under it. */
export interface Look {
  readonly frame: Frame
}

export const plainLook: Look = { frame: wholeFrame }

export const isSameLook = (a: Look, b: Look) => a === b || sameMembers(a.frame, b.frame)
