/*
 * Keeps the members of a world in memory and forms what others get to see of them. A new record
 * needs four fields, and the class fills in the rest. The collection finds members by id at once
 * and by username or email by walking through all of them. What is shown builds up in steps: a
 * summary for mentions elsewhere, and a face that adds to it what a profile shows.
 */
import type { Language } from '../../kit/conventions'
import { Refusal } from '../../kit/refusal'
import { findCity } from '../cities/cities'
import type { Storage } from '../media/storage'
import type { Role } from './roles'

/**
 * These lists serve twice, as values for checking requests and as the source of the types below.
 * The first members pick from the colours and arrival effects by index modulo 4, so both need at
 * least four values.
 */
export const colours = ['GOLD', 'BURGUNDY', 'MOON', 'AURORA'] as const
export const arrivalEffects = ['GOLD_RIBBON', 'VELVET', 'MOON_RING', 'AURORA'] as const
export const genders = ['MALE', 'FEMALE'] as const
export const nationalities = ['ROMA', 'OTHER'] as const
export const audiences = ['EVERYONE', 'FOLLOWING', 'NOBODY'] as const

/**
 * The four named fields have no default and must be given; all others may be left out.
 */
export type NewMember = Pick<Member, 'id' | 'email' | 'displayName' | 'username'> & Partial<Member>

/** Defaults are those of a new member. A class, since the engine copies ten thousand of them much faster. */
export class Member {
  readonly id: string
  email: string
  displayName: string
  username: string
  birthDate: string = '1996-05-14'
  gender: (typeof genders)[number] = 'FEMALE'
  nationality: (typeof nationalities)[number] | null = null
  cityId: number | null = null
  bio: string | null = null
  avatarId: string | null = null
  isVerified: boolean = false
  hasTavoPlus: boolean = false
  avatarFrame: (typeof colours)[number] | null = null
  commentHighlight: (typeof colours)[number] | null = null
  liveArrivalEffect: (typeof arrivalEffects)[number] = 'GOLD_RIBBON'
  profileBackground: string | null = null
  profileLiveBackground: string | null = null
  profileIncognito: boolean = false
  ownedBackgrounds: readonly string[] = []
  coins: number = 0
  isPrivate: boolean = false
  showActivity: boolean = true
  callsFrom: (typeof audiences)[number] = 'EVERYONE'
  messagesFrom: (typeof audiences)[number] = 'EVERYONE'
  role: Role = 'USER'
  permissions: readonly string[] = []
  /**
   * Taken when the member is made, unless the fields bring a time of their own, as those of the
   * first members do.
   */
  joinedAt: number = Date.now()
  previousUsername: string | null = null
  usernameChangeAvailableAt: string | null = null

  constructor(fields: NewMember) {
    this.id = fields.id
    this.email = fields.email
    this.displayName = fields.displayName
    this.username = fields.username
    // The defaults are already set when this runs, so given fields replace them. A field that is
    // present but undefined would replace its default too. The four assignments above are there
    // for the type checker, which doesn't see what this line sets.
    Object.assign(this, fields)
  }
}

export class Members {
  /**
   * A map keeps the order of adding, so walks and `all` give the earliest members first.
   */
  readonly #all = new Map<string, Member>()

  constructor(private readonly storage: Storage) {}

  /**
   * Nothing is checked here: a second member with the same id would replace the first, and double
   * usernames are for the caller to refuse.
   */
  add(fields: NewMember): Member {
    const member = new Member(fields)
    this.#all.set(member.id, member)
    return member
  }

  /**
   * Changes the object itself, so whoever holds this member sees the new values. The id is left
   * out of the type because it is the key in the map.
   */
  change(member: Member, fields: Partial<Omit<Member, 'id'>>) {
    Object.assign(member, fields)
  }

  remove(member: Member) {
    this.#all.delete(member.id)
  }

  get all(): Iterable<Member> {
    return this.#all.values()
  }

  /**
   * For ids that must exist: it throws a 404 where `find` returns undefined.
   */
  get(id: string): Member {
    const member = this.#all.get(id)
    if (!member) throw new Refusal(404, 'not_found', {}, 'There is no such member')
    return member
  }

  /**
   * Ids come first, as they need no walk. The input is put in lower case but the stored values are
   * not, so this relies on ids and usernames being kept in lower case: TOM.HALE finds tom.hale.
   */
  find(idOrUsername: string) {
    const wanted = idOrUsername.toLowerCase()
    return this.#all.get(wanted) ?? this.#first(each => each.username === wanted)
  }

  /** Whether somebody has this username, or had it before. */
  isTaken(username: string) {
    return this.#first(each => each.username === username || each.previousUsername === username) !== undefined
  }

  withEmail(email: string) {
    return this.#first(each => each.email === email)
  }

  /**
   * Looks at up to all members, more than ten thousand with the crowd, and stops at the first that
   * fits.
   */
  #first(fits: (member: Member) => boolean) {
    for (const member of this.#all.values()) if (fits(member)) return member
    return undefined
  }

  /** How a member appears in all answers about something else. */
  summary(member: Member) {
    const { id, displayName, username, isVerified, hasTavoPlus, avatarId, avatarFrame, commentHighlight } =
      member
    // The frame and highlight stay stored without Tavo+ but are left out of the answer, so they
    // show again once the member has it back. Without an avatar the address is null.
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

  /**
   * Keeps the order and any repeats of the ids. One unknown id makes the whole call throw.
   */
  summaries(ids: readonly string[]) {
    return ids.map(each => this.summary(this.get(each)))
  }

  /** What a profile shows of its member to everybody, also while the account is private. */
  face(member: Member, language: Language) {
    // Unlike the frame, the backgrounds are always present and become null without Tavo+.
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
