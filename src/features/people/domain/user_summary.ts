import { type TavoPlusColor, tavoPlusColors } from '@/core/appearance/tavo_plus_color'
import { type Json, type JsonObject, present } from '@/core/json'
import { apiName } from '@/core/network/api_enum'

/** What every list, post and message says about a member. */
export interface UserSummary {
  readonly id: string
  readonly displayName: string
  readonly isVerified: boolean
  readonly username?: string
  /** Signed: good for a while. */
  readonly avatarUrl?: string
  readonly hasTavoPlus: boolean
  readonly avatarFrame?: TavoPlusColor
  readonly commentHighlight?: TavoPlusColor
}

export function readUserSummary(json: Json): UserSummary {
  return present({
    id: json.text('id'),
    displayName: json.text('displayName'),
    isVerified: json.boolean('isVerified'),
    username: json.optional.text('username'),
    avatarUrl: json.optional.text('avatarUrl'),
    hasTavoPlus: json.boolean('hasTavoPlus'),
    avatarFrame: json.optional.enum('avatarFrame', tavoPlusColors),
    commentHighlight: json.optional.enum('commentHighlight', tavoPlusColors),
  })
}

/** The form that `readUserSummary` reads, for what is kept on the phone. */
export function writeUserSummary(user: UserSummary): JsonObject {
  const { avatarFrame, commentHighlight } = user
  return present({
    ...user,
    avatarFrame: avatarFrame && apiName(avatarFrame),
    commentHighlight: commentHighlight && apiName(commentHighlight),
  })
}
