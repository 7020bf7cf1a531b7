import type { Language } from '../../kit/conventions'
import { Refusal } from '../../kit/refusal'
import { findCity } from '../cities/cities'
import type { Storage } from '../media/storage'

export const colours = ['GOLD', 'BURGUNDY', 'MOON', 'AURORA'] as const
export const arrivalEffects = ['GOLD_RIBBON', 'VELVET', 'MOON_RING', 'AURORA'] as const
export const audiences = ['EVERYONE', 'FOLLOWING', 'NOBODY'] as const
export const roles = ['USER', 'MODERATOR', 'ADMIN'] as const

export interface Member {
  readonly id: string
  email: string
  displayName: string
  username: string
  birthDate: string
  gender: 'MALE' | 'FEMALE'
  nationality: 'ROMA' | 'OTHER' | null
  cityId: number | null
  bio: string | null
  avatarId: string | null
  isVerified: boolean
  hasTavoPlus: boolean
  avatarFrame: (typeof colours)[number] | null
  commentHighlight: (typeof colours)[number] | null
  liveArrivalEffect: (typeof arrivalEffects)[number]
  profileBackground: string | null
  profileLiveBackground: string | null
  profileIncognito: boolean
  ownedBackgrounds: readonly string[]
  coins: number
  isPrivate: boolean
  showActivity: boolean
  callsFrom: (typeof audiences)[number]
  messagesFrom: (typeof audiences)[number]
  role: (typeof roles)[number]
  permissions: readonly string[]
  previousUsername: string | null
  usernameChangeAvailableAt: string | null
}

const usual: Omit<Member, 'id' | 'email' | 'displayName' | 'username'> = {
  birthDate: '1996-05-14',
  gender: 'FEMALE',
  nationality: null,
  cityId: null,
  bio: null,
  avatarId: null,
  isVerified: false,
  hasTavoPlus: false,
  avatarFrame: null,
  commentHighlight: null,
  liveArrivalEffect: 'GOLD_RIBBON',
  profileBackground: null,
  profileLiveBackground: null,
  profileIncognito: false,
  ownedBackgrounds: [],
  coins: 0,
  isPrivate: false,
  showActivity: true,
  callsFrom: 'EVERYONE',
  messagesFrom: 'EVERYONE',
  role: 'USER',
  permissions: [],
  previousUsername: null,
  usernameChangeAvailableAt: null,
}

export type NewMember = Pick<Member, 'id' | 'email' | 'displayName' | 'username'> & Partial<Member>

export class Members {
  readonly #all = new Map<string, Member>()
  readonly #byUsername = new Map<string, Member>()
  readonly #byEmail = new Map<string, Member>()

  constructor(private readonly storage: Storage) {}

  add(fields: NewMember): Member {
    const member: Member = { ...usual, ...fields }
    this.#all.set(member.id, member)
    this.#byUsername.set(member.username, member)
    this.#byEmail.set(member.email, member)
    return member
  }

  change(member: Member, fields: Partial<Omit<Member, 'id'>>) {
    this.#byUsername.delete(member.username)
    this.#byEmail.delete(member.email)
    Object.assign(member, fields)
    this.#byUsername.set(member.username, member)
    this.#byEmail.set(member.email, member)
  }

  remove(member: Member) {
    this.#all.delete(member.id)
    this.#byUsername.delete(member.username)
    this.#byEmail.delete(member.email)
  }

  get all(): Iterable<Member> {
    return this.#all.values()
  }

  get(id: string): Member {
    const member = this.#all.get(id)
    if (!member) throw new Refusal(404, 'not_found', {}, 'There is no such member')
    return member
  }

  find(idOrUsername: string) {
    return this.#all.get(idOrUsername.toLowerCase()) ?? this.#byUsername.get(idOrUsername.toLowerCase())
  }

  withEmail(email: string) {
    return this.#byEmail.get(email)
  }

  /** What stands for a member in every other answer. */
  summary(member: Member) {
    const { id, displayName, username, isVerified, hasTavoPlus, avatarId, avatarFrame, commentHighlight } =
      member
    return {
      id,
      displayName,
      isVerified,
      username,
      avatarUrl: avatarId && this.storage.thumbnailAddress(avatarId),
      hasTavoPlus,
      ...(hasTavoPlus && avatarFrame && { avatarFrame }),
      ...(hasTavoPlus && commentHighlight && { commentHighlight }),
    }
  }

  /** What a profile shows of its member to everybody. */
  face(member: Member, language: Language) {
    return {
      ...this.summary(member),
      isPrivate: member.isPrivate,
      bio: member.bio,
      city: findCity(member.cityId)?.name[language] ?? null,
      profileBackground: member.hasTavoPlus ? member.profileBackground : null,
      profileLiveBackground: member.hasTavoPlus ? member.profileLiveBackground : null,
    }
  }
}
