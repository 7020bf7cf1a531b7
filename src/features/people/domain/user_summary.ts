/*
 * Turns the service's JSON about a member into a summary, and a summary back into JSON for
 * keeping. Reader and writer have to change together, or what was kept no longer reads as it was.
 * The avatar changes its shape on the way, from a bare address to a Picture, and the colours
 * change their spelling.
 */
import { type TavoPlusColor, tavoPlusColors } from '@/core/appearance/tavo_plus_color'
import { type Json, type JsonObject, present } from '@/core/json'
import { apiName } from '@/core/network/api_enum'
import { path } from '@/core/network/api_path'
import type { Picture } from '@/core/pictures/picture'

/** What every list, post and message says about a member. */
export interface UserSummary {
  readonly id: string
  readonly displayName: string
  readonly isVerified: boolean
  readonly username?: string
  readonly avatar?: Picture
  readonly hasTavoPlus: boolean
  readonly avatarFrame?: TavoPlusColor
  readonly commentHighlight?: TavoPlusColor
}

/** A member's face: their profile tells where it is by now. */
export const faceOf = (userId: string, url: string): Picture => ({
  url,
  source: { path: path`/profiles/${userId}`, field: 'avatarUrl' },
})

export function readUserSummary(json: Json): UserSummary {
  // Read ahead of the rest, since the avatar's source is built from it.
  const id = json.text('id')
  const avatarUrl = json.optional.text('avatarUrl')
  return present({
    id,
    displayName: json.text('displayName'),
    isVerified: json.boolean('isVerified'),
    username: json.optional.text('username'),
    avatar: avatarUrl === undefined ? undefined : faceOf(id, avatarUrl),
    hasTavoPlus: json.boolean('hasTavoPlus'),
    avatarFrame: json.optional.enum('avatarFrame', tavoPlusColors),
    commentHighlight: json.optional.enum('commentHighlight', tavoPlusColors),
  })
}

/** The form that `readUserSummary` reads, for what is kept on the phone. */
export function writeUserSummary(user: UserSummary): JsonObject {
  // These three have another form in JSON; the rest goes over as it is. Of the avatar only the
  // address is kept, because the reader makes its source again from the id.
  const { avatar, avatarFrame, commentHighlight, ...rest } = user
  return present({
    ...rest,
    avatarUrl: avatar?.url,
    avatarFrame: avatarFrame && apiName(avatarFrame),
    commentHighlight: commentHighlight && apiName(commentHighlight),
  })
}
