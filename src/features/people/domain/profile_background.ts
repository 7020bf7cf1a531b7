/*
 * Keeps the catalogue of profile backgrounds and translates between its names and two fields of a
 * member's record, one for still backgrounds and one for live ones. The two lists feed everything
 * else: the types, the order of the offer, the test for a live one, and the values that each field
 * may hold. Reading tries the live field, then the still one, and ends at 'standard', which is a
 * value of neither list and stands for no choice in both fields.
 */
import type { Json, JsonObject } from '@/core/json'
import { texts } from '@/core/l10n/texts'
import { apiName } from '@/core/network/api_enum'

/** What a member of Tavo+ may put behind the profile without paying for it: a glow, or a picture. */
const staticBackgrounds = [
  'statusGold',
  'statusBurgundy',
  'statusEmerald',
  'statusSapphire',
  'statusAmethyst',
  'statusSilver',
  'emeraldVilla',
  'burgundyLounge',
  'midnightCity',
  'goldOnyx',
  'alpineLake',
  'mediterraneanMarina',
  'desertCourtyard',
  'grandLibrary',
  'autumnGarden',
  'winterChalet',
] as const

/** Backgrounds that move, and are sold for coins. */
export const liveBackgrounds = [
  'aurora',
  'lighthouse',
  'pocketWatch',
  'orchid',
  'saturn',
  'kyotoGarden',
  'neonTokyo',
  'coralReef',
  'lanternValley',
  'violetStorm',
  'crystalCave',
] as const

export type LiveBackground = (typeof liveBackgrounds)[number]

/** In the order in which they are offered. */
export const profileBackgrounds = ['standard', ...staticBackgrounds, ...liveBackgrounds] as const

/**
 * A name added to one of the lists joins this union by itself, and with it the offer and the
 * values that the reader accepts.
 */
export type ProfileBackground = (typeof profileBackgrounds)[number]

/**
 * The cast widens the element type to string, because `includes` on the tuple itself would take
 * nothing but live names. For the caller, a true answer narrows the type to LiveBackground.
 */
export const isLive = (background: ProfileBackground): background is LiveBackground =>
  (liveBackgrounds as readonly string[]).includes(background)

/** The backgrounds that cost nothing. */
export const stillBackgrounds = profileBackgrounds.filter(background => !isLive(background))

/** The background as a part of a change to the member's record. */
export function writeProfileBackground(background: ProfileBackground): JsonObject {
  // 'aurora' gives { profileLiveBackground: 'AURORA' }. The reader accepts a live name in this
  // field only.
  if (isLive(background)) return { profileLiveBackground: apiName(background) }
  // 'goldOnyx' gives { profileBackground: 'GOLD_ONYX' }, while 'standard' gives null, which the
  // reader takes for no choice in this field.
  return { profileBackground: background === 'standard' ? null : apiName(background) }
}

/** The background in a member's record: a live one goes before whatever else is chosen. */
export const readProfileBackground = (json: Json): ProfileBackground =>
  json.optional.enum('profileLiveBackground', liveBackgrounds) ??
  json.optional.enum('profileBackground', staticBackgrounds) ??
  'standard'

/**
 * The Record type asks for a text for each background, so a name added to a list above needs its
 * entries here too.
 */
export const profileBackgroundNames = texts<Record<ProfileBackground, string>>({
  en: {
    standard: 'Standard',
    statusGold: 'Gold glow',
    statusBurgundy: 'Burgundy glow',
    statusEmerald: 'Emerald glow',
    statusSapphire: 'Sapphire glow',
    statusAmethyst: 'Amethyst glow',
    statusSilver: 'Silver glow',
    emeraldVilla: 'Emerald villa',
    burgundyLounge: 'Burgundy Art Deco',
    midnightCity: 'Midnight city',
    goldOnyx: 'Gold onyx',
    alpineLake: 'Alpine lake',
    mediterraneanMarina: 'Mediterranean marina',
    desertCourtyard: 'Desert courtyard',
    grandLibrary: 'Grand library',
    autumnGarden: 'Autumn garden',
    winterChalet: 'Winter chalet',
    aurora: 'Northern lights',
    lighthouse: 'Lighthouse in the mist',
    pocketWatch: 'Golden pocket watch',
    orchid: 'Burgundy orchid',
    saturn: 'Sunrise on Saturn',
    kyotoGarden: 'Kyoto night garden',
    neonTokyo: 'Neon Tokyo',
    coralReef: 'Coral reef',
    lanternValley: 'Valley of lanterns',
    violetStorm: 'Violet storm',
    crystalCave: 'Crystal cave',
  },
  ru: {
    standard: 'Стандартный',
    statusGold: 'Золотое свечение',
    statusBurgundy: 'Бордовое свечение',
    statusEmerald: 'Изумрудное свечение',
    statusSapphire: 'Сапфировое свечение',
    statusAmethyst: 'Аметистовое свечение',
    statusSilver: 'Серебряное свечение',
    emeraldVilla: 'Изумрудная вилла',
    burgundyLounge: 'Бордовый ар-деко',
    midnightCity: 'Полуночный город',
    goldOnyx: 'Золотой оникс',
    alpineLake: 'Альпийское озеро',
    mediterraneanMarina: 'Средиземноморская гавань',
    desertCourtyard: 'Двор в пустыне',
    grandLibrary: 'Старинная библиотека',
    autumnGarden: 'Осенний сад',
    winterChalet: 'Зимнее шале',
    aurora: 'Северное сияние',
    lighthouse: 'Маяк в тумане',
    pocketWatch: 'Золотые карманные часы',
    orchid: 'Бордовая орхидея',
    saturn: 'Рассвет на Сатурне',
    kyotoGarden: 'Ночной сад Киото',
    neonTokyo: 'Неоновый Токио',
    coralReef: 'Коралловый риф',
    lanternValley: 'Долина фонарей',
    violetStorm: 'Фиолетовая гроза',
    crystalCave: 'Кристальная пещера',
  },
})
