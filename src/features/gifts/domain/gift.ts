/*
 * Describes gifts, their files and their place in a collection, and reads them from JSON. The
 * readers nest: an item reads its gift, and a gift reads its three files. A value out of bounds
 * anywhere throws, so what comes out has usable sizes and checksums.
 */
import { FormatError, type Json, present } from '@/core/json'
import { readUserSummary, type UserSummary } from '@/features/people/domain/user_summary'

/** A file of a gift, and how to know that it arrived whole. */
export interface GiftAsset {
  readonly url: string
  /**
   * 64 lowercase hexadecimal digits. Files are stored under it and compared with it after loading.
   */
  readonly sha256: string
  /** In bytes. */
  readonly size: number
}

export interface GiftDefinition {
  readonly id: string
  readonly nameRu: string
  readonly nameEn: string
  /** In Tavo Coins. Without a price it can't be bought. */
  readonly coinPrice?: number
  readonly durationMs: number
  readonly width: number
  readonly height: number
  readonly cover: GiftAsset
  readonly animation: GiftAsset
  readonly audio: GiftAsset
}

/** A gift in somebody's collection. */
export interface GiftItem {
  /**
   * Identifies this entry of the collection, not the kind of gift, which has its own id.
   */
  readonly id: string
  readonly gift: GiftDefinition
  readonly sender?: UserSummary
}

/** A gift that its owner shows on the profile. */
export type FeaturedGift = Omit<GiftItem, 'sender'>

/**
 * 12 MiB, or 12,582,912 bytes; a file of exactly this size is still accepted.
 */
const largestFile = 12 * 1024 * 1024

function readGiftAsset(json: Json): GiftAsset {
  // The address is parsed, so the protocol can be checked; "data:" addresses are refused.
  const { protocol, href: url } = json.url('url')
  const sha256 = json.text('sha256')
  const size = json.integer('size')
  const isSound =
    ['https:', 'http:'].includes(protocol) && size > 0 && size <= largestFile && /^[a-f0-9]{64}$/.test(sha256)
  if (!isSound) throw new FormatError('Invalid gift asset')
  return { url, sha256, size }
}

/**
 * The files are read first, so a bad one throws its own error before the bounds of the gift are
 * looked at.
 */
export function readGiftDefinition(json: Json): GiftDefinition {
  const gift = present({
    id: json.text('id'),
    nameRu: json.text('nameRu'),
    nameEn: json.text('nameEn'),
    coinPrice: json.optional.integer('coinPrice'),
    durationMs: json.integer('durationMs'),
    width: json.integer('width'),
    height: json.integer('height'),
    cover: json.object('cover', readGiftAsset),
    animation: json.object('animation', readGiftAsset),
    audio: json.object('audio', readGiftAsset),
  })
  const { width, height, durationMs } = gift
  // Both ends are included: a gift of 1000 ms or 15,000 ms passes, one of 999 ms doesn't.
  const isSound =
    width > 0 && width <= 1080 && height > 0 && height <= 1920 && durationMs >= 1000 && durationMs <= 15_000
  if (!isSound) throw new FormatError('Invalid gift definition')
  return gift
}

export const readFeaturedGift = (json: Json): FeaturedGift => ({
  id: json.text('id'),
  gift: json.object('gift', readGiftDefinition),
})

export const readGiftItem = (json: Json): GiftItem =>
  present({ ...readFeaturedGift(json), sender: json.optional.object('sender', readUserSummary) })
