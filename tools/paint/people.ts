/*
 * Turns short descriptions of people into shots for one shared portrait scene. Each description
 * picks its features by name from the lists and palettes at the top; shotOf swaps the names for
 * list positions and linear colours, and fills in what was left out. The result is built once,
 * while the module loads, and pairs each shot with a file name taken from the person's position.
 * Both the order of the lists and the order of the people therefore carry meaning.
 */
import type { Portrait } from '../../service/content/kinds'
import type { Shot } from './darkroom'

// The places in these lists are the numbers that portraits/person.glsl knows.
const hairs = [
  'none',
  'cropped',
  'quiff',
  'parted',
  'curly',
  'afro',
  'long',
  'wavy',
  'bob',
  'bun',
  'plait',
] as const
/**
 * 'none' has to stay in front here and in the other lists that have it: shotOf falls back to that
 * name, and its position, 0, is what the shader then gets.
 */
const beards = ['none', 'stubble', 'short', 'full'] as const
const hats = ['none', 'knitted', 'brimmed', 'headscarf', 'cap', 'turban', 'beret'] as const
const glasses = ['none', 'round', 'square', 'sun'] as const
/**
 * There is no 'none' among these, as wears is a required field.
 */
const clothes = ['round neck', 'roll neck', 'shirt', 'scarf', 'wide neck', 'jacket'] as const
const jewels = ['none', 'studs', 'hoops', 'chain'] as const
/**
 * A person without a place gets 'wall', which is position 0.
 */
const places = ['wall', 'night', 'leaves', 'window', 'disc', 'sea'] as const

/**
 * Each pair holds the skin first and the lips second. shotOf takes them apart by position, so
 * swapping the two would still compile.
 */
const skins = {
  porcelain: ['#e0ae96', '#bc6064'],
  fair: ['#dfa588', '#b85c5c'],
  olive: ['#c98e68', '#a85850'],
  tan: ['#b0754f', '#964c44'],
  brown: ['#93603e', '#7e3f38'],
  deep: ['#70442c', '#6b322f'],
  dark: ['#4c2e20', '#54282a'],
} as const
/**
 * One colour for each shade, used for the hair. The names are separate from those of the skins,
 * although 'dark' and 'brown' occur in both with different values.
 */
const shades = {
  black: '#17120f',
  dark: '#2e1d14',
  brown: '#553521',
  chestnut: '#7a4526',
  copper: '#a8502a',
  honey: '#a87c4a',
  blond: '#cfb48a',
  grey: '#8d8a86',
  white: '#cfcac2',
  rose: '#c77f86',
} as const
/** The colours of the background, of the light from behind, and of the light on the face. */
const lights = {
  gold: ['#33251f', '#d89a52', '#ffeedd'],
  dusk: ['#2b2440', '#e07a5a', '#ffe6d8'],
  night: ['#12131f', '#d9a04c', '#fff0e0'],
  neon: ['#1d1136', '#e0509a', '#d8e8ff'],
  teal: ['#14343a', '#5fb8a8', '#fff2e4'],
  forest: ['#1f3a22', '#c8b860', '#fff4e0'],
  clay: ['#a85a3c', '#f0b48a', '#fff0e4'],
  sand: ['#b89a78', '#f4dcb8', '#fff4e8'],
  mist: ['#5c6c7c', '#b8cce0', '#f4f6ff'],
  blush: ['#b47a7c', '#f2c4b8', '#fff0ec'],
  sage: ['#6a7c62', '#d4dcb0', '#fffaf0'],
  ink: ['#15161a', '#8aa0c8', '#f4f0ff'],
  plum: ['#47223c', '#d88aa0', '#fff0ec'],
  sun: ['#c88a30', '#ffdc90', '#fff2dc'],
} as const

/**
 * Names are typed by the lists and palettes above, so a misspelt one fails the type check.
 * Otherwise indexOf would quietly hand -1 to the shader. Fields with a question mark get their
 * defaults in shotOf, some of which depend on looks.
 */
interface Person {
  looks: Portrait['looks']
  /**
   * A key of the palette, not a colour. Hair shade and light work in the same way, while iris and
   * the two colours in wears are written out as hex.
   */
  skin: keyof typeof skins
  hair: (typeof hairs)[number]
  shade: keyof typeof shades
  beard?: (typeof beards)[number]
  hat?: (typeof hats)[number]
  glasses?: (typeof glasses)[number]
  /**
   * The kind of clothing is looked up in the list, and both colours must have the form '#rrggbb'.
   * Where the trim should not stand out, people below repeat the colour of the cloth.
   */
  wears: [(typeof clothes)[number], cloth: string, trim: string]
  jewel?: (typeof jewels)[number]
  light: keyof typeof lights
  place?: (typeof places)[number]
  /**
   * A hex colour like those of the clothes. Left out, it becomes '#5a3a22'.
   */
  iris?: string
  /**
   * Left out, it counts as 0, and so do freckles. The people below use values up to 1.
   */
  age?: number
  freckles?: number
  /** Factors of the usual jaw, length, nose and lips. */
  face?: [jaw: number, length: number, nose: number, lips: number]
  /**
   * These three come as a set: giving them replaces all the defaults, so one value can't be
   * changed alone. shotOf appends a fourth number that depends on looks.
   */
  eyes?: [size: number, open: number, slant: number]
  /**
   * Left out, it is 0.6, not 0. It also feeds a second value in the shot, so changing it moves
   * both.
   */
  smile?: number
  teeth?: number
  /**
   * Left out, it becomes [0.12, 0.01, 0.03] for everyone, so a person who should face straight
   * ahead needs explicit zeros. Signs matter: the people below turn and lean both ways.
   */
  pose?: [turned: number, nodding: number, leaning: number]
}

/**
 * Without "as const" the value would widen to string, and spreading it into a person would no
 * longer fit the type of looks.
 */
const woman = { looks: 'woman' } as const
const man = { looks: 'man' } as const

// biome-ignore format: one person a line is easier to compare
const people: Person[] = [
  { ...woman, skin: 'fair', hair: 'wavy', shade: 'chestnut', wears: ['wide neck', '#20403c', '#c8a45c'], jewel: 'hoops', light: 'gold', place: 'night', smile: 0.8, pose: [0.16, 0.02, 0.06] },
  { ...man, skin: 'olive', hair: 'quiff', shade: 'dark', beard: 'short', wears: ['round neck', '#2a3448', '#d8d0c0'], light: 'teal', smile: 0.6, pose: [-0.14, 0, -0.04] },
  { ...woman, skin: 'deep', hair: 'afro', shade: 'black', wears: ['roll neck', '#c88a30', '#c88a30'], jewel: 'hoops', light: 'clay', place: 'disc', smile: 0.9, teeth: 1, pose: [0.1, 0.03, 0.07] },
  { ...man, skin: 'fair', hair: 'parted', shade: 'honey', glasses: 'round', wears: ['jacket', '#34383e', '#e8e4dc'], light: 'sand', place: 'window', iris: '#4a6a78', smile: 0.7, face: [0.98, 1.04, 1.05, 0.7] },
  { ...woman, skin: 'olive', hair: 'none', shade: 'dark', hat: 'headscarf', wears: ['round neck', '#3c2a34', '#c8949a'], light: 'plum', smile: 0.8, teeth: 0.8, pose: [-0.12, 0.02, -0.05] },
  { ...man, skin: 'dark', hair: 'cropped', shade: 'black', beard: 'stubble', wears: ['round neck', '#e4dccc', '#b89a6a'], light: 'sun', place: 'disc', smile: 0.9, teeth: 1, face: [1.02, 1, 1.15, 1.15] },
  { ...woman, skin: 'porcelain', hair: 'bob', shade: 'black', wears: ['round neck', '#8c2f34', '#e8dccc'], light: 'ink', place: 'night', eyes: [0.95, 0.82, 0.12], smile: 0.5, jewel: 'studs', pose: [0.2, 0, 0.03] },
  { ...man, skin: 'tan', hair: 'none', shade: 'black', hat: 'turban', beard: 'full', wears: ['jacket', '#2a2f3c', '#dcd4c8'], light: 'forest', place: 'leaves', smile: 0.7, face: [1.04, 1.02, 1.15, 0.9] },
  { ...woman, skin: 'porcelain', hair: 'wavy', shade: 'copper', freckles: 1, wears: ['shirt', '#d8dcd0', '#d8dcd0'], light: 'sage', place: 'leaves', iris: '#5a7a4a', smile: 0.9, teeth: 0.9, pose: [-0.18, 0.04, -0.08] },
  { ...man, skin: 'fair', hair: 'quiff', shade: 'white', beard: 'full', age: 1, wears: ['scarf', '#3a4650', '#a8583a'], light: 'mist', iris: '#56788c', smile: 0.7, face: [1.02, 1.02, 1.15, 0.6] },
  { ...woman, skin: 'brown', hair: 'plait', shade: 'black', wears: ['wide neck', '#b0503c', '#e0b070'], jewel: 'studs', light: 'sun', smile: 0.8, pose: [-0.1, 0, 0.05] },
  { ...man, skin: 'olive', hair: 'curly', shade: 'dark', glasses: 'square', wears: ['shirt', '#4a6478', '#4a6478'], light: 'dusk', place: 'sea', smile: 0.8, teeth: 0.8, pose: [0.14, 0.02, 0.05] },
  { ...woman, skin: 'fair', hair: 'bun', shade: 'blond', wears: ['roll neck', '#e4dccc', '#e4dccc'], jewel: 'studs', light: 'blush', iris: '#52748a', smile: 0.6, pose: [0.18, 0, 0.02] },
  { ...man, skin: 'porcelain', hair: 'parted', shade: 'black', wears: ['roll neck', '#1c1d22', '#1c1d22'], light: 'neon', place: 'night', eyes: [0.94, 0.80, 0.12], smile: 0.4, face: [0.95, 0.98, 0.92, 0.9] },
  { ...woman, skin: 'tan', hair: 'long', shade: 'dark', glasses: 'sun', wears: ['wide neck', '#e8e0d0', '#c8a45c'], jewel: 'chain', light: 'dusk', place: 'sea', smile: 0.8, pose: [-0.16, -0.03, 0.04] },
  { ...man, skin: 'fair', hair: 'parted', shade: 'brown', hat: 'knitted', beard: 'short', wears: ['round neck', '#6a4a34', '#c8a070'], light: 'forest', place: 'leaves', iris: '#6a7a4a', smile: 0.6, pose: [0.12, 0.02, -0.05] },
  { ...woman, skin: 'dark', hair: 'cropped', shade: 'black', wears: ['wide neck', '#d8a030', '#f0d8a0'], jewel: 'hoops', light: 'teal', smile: 0.7, pose: [0.22, -0.02, 0.06] },
  { ...man, skin: 'brown', hair: 'quiff', shade: 'black', beard: 'stubble', wears: ['jacket', '#5c2a34', '#e8dcd0'], light: 'gold', place: 'window', smile: 0.8, teeth: 0.9, pose: [-0.1, 0, 0.04] },
  { ...woman, skin: 'fair', hair: 'bob', shade: 'white', age: 0.9, glasses: 'round', wears: ['scarf', '#4c5a68', '#b0506a'], light: 'mist', place: 'window', iris: '#5a7c90', smile: 0.9, teeth: 0.7, face: [0.94, 0.99, 0.95, 0.75] },
  { ...man, skin: 'deep', hair: 'curly', shade: 'black', beard: 'short', wears: ['scarf', '#24303c', '#d0a040'], light: 'clay', smile: 0.7, pose: [0.16, 0.03, 0.05] },
  { ...woman, skin: 'olive', hair: 'wavy', shade: 'dark', hat: 'brimmed', wears: ['wide neck', '#7c8a6c', '#e8dcc0'], light: 'sand', place: 'sea', smile: 0.8, teeth: 0.8, pose: [-0.14, 0, -0.05] },
  { ...man, skin: 'fair', hair: 'none', shade: 'brown', beard: 'full', wears: ['shirt', '#8a3a30', '#8a3a30'], light: 'night', place: 'night', iris: '#4c6c80', smile: 0.6, face: [1.05, 1, 1.1, 0.8] },
  { ...woman, skin: 'porcelain', hair: 'long', shade: 'rose', wears: ['round neck', '#2a2438', '#d8a0b0'], jewel: 'chain', light: 'neon', place: 'night', iris: '#6a8a9a', smile: 0.5, pose: [0.14, 0.02, 0.09] },
  { ...man, skin: 'tan', hair: 'parted', shade: 'black', wears: ['shirt', '#e4e0d8', '#e4e0d8'], light: 'sage', smile: 0.9, teeth: 1, eyes: [0.97, 0.88, 0.08], pose: [-0.16, 0.02, -0.04] },
  { ...woman, skin: 'deep', hair: 'bun', shade: 'black', wears: ['jacket', '#e0d4c4', '#3a2c2c'], jewel: 'hoops', light: 'plum', place: 'disc', smile: 0.6, pose: [-0.2, 0, -0.03] },
  { ...man, skin: 'olive', hair: 'quiff', shade: 'grey', age: 0.7, beard: 'stubble', wears: ['jacket', '#2c3038', '#c4ccd4'], light: 'ink', smile: 0.6, face: [1.02, 1.04, 1.12, 0.7] },
  { ...woman, skin: 'fair', hair: 'plait', shade: 'honey', freckles: 0.6, wears: ['round neck', '#5a7460', '#e8e0c8'], light: 'forest', place: 'leaves', iris: '#64804c', smile: 0.8, teeth: 0.9, pose: [0.12, 0.02, 0.06] },
  { ...man, skin: 'dark', hair: 'none', shade: 'black', hat: 'cap', wears: ['round neck', '#3c5a50', '#e0c890'], light: 'sun', smile: 0.8, teeth: 0.9, face: [1, 1, 1.15, 1.1], pose: [0.15, 0, 0.05] },
  { ...woman, skin: 'tan', hair: 'bob', shade: 'brown', wears: ['shirt', '#c07850', '#c07850'], jewel: 'studs', light: 'clay', place: 'window', smile: 0.7, pose: [-0.12, 0.02, 0.04] },
  { ...man, skin: 'porcelain', hair: 'curly', shade: 'copper', freckles: 1, wears: ['round neck', '#34506a', '#e8dcc8'], light: 'mist', iris: '#5c8290', smile: 0.8, teeth: 0.8, face: [0.95, 1, 0.95, 0.8] },
  { ...woman, skin: 'brown', hair: 'none', shade: 'black', hat: 'headscarf', glasses: 'round', wears: ['round neck', '#20303a', '#4c7c7a'], light: 'teal', smile: 0.8, pose: [0.14, 0, 0.05] },
  { ...man, skin: 'brown', hair: 'parted', shade: 'dark', beard: 'full', glasses: 'square', wears: ['roll neck', '#6a5040', '#6a5040'], light: 'gold', smile: 0.6, pose: [-0.15, 0.03, 0.02] },
  { ...woman, skin: 'porcelain', hair: 'bun', shade: 'black', wears: ['wide neck', '#9ab0a0', '#e8e4d8'], light: 'blush', place: 'disc', eyes: [0.96, 0.84, 0.12], smile: 0.7, pose: [0.1, 0.03, -0.07] },
  { ...man, skin: 'fair', hair: 'cropped', shade: 'blond', wears: ['round neck', '#b8c0c4', '#5a6a78'], light: 'dusk', place: 'sea', iris: '#4c7890', smile: 0.8, teeth: 0.9, face: [1.03, 1.02, 1, 0.7] },
  { ...woman, skin: 'deep', hair: 'long', shade: 'black', wears: ['shirt', '#f0e4d0', '#f0e4d0'], jewel: 'hoops', light: 'sage', place: 'leaves', smile: 0.9, teeth: 1, pose: [-0.14, 0, -0.06] },
  { ...man, skin: 'olive', hair: 'wavy', shade: 'dark', beard: 'short', wears: ['wide neck', '#d8ccb8', '#a08860'], jewel: 'chain', light: 'sand', place: 'sea', smile: 0.5, pose: [0.18, 0.02, 0.04] },
  { ...woman, skin: 'fair', hair: 'wavy', shade: 'blond', hat: 'beret', wears: ['roll neck', '#23242c', '#8c2c38'], light: 'night', place: 'night', iris: '#587a88', smile: 0.6, pose: [-0.15, 0, 0.05] },
  { ...man, skin: 'tan', hair: 'quiff', shade: 'black', glasses: 'sun', wears: ['shirt', '#2c6a6c', '#2c6a6c'], light: 'sun', place: 'window', smile: 0.8, beard: 'stubble' },
  { ...woman, skin: 'olive', hair: 'curly', shade: 'chestnut', wears: ['jacket', '#7a8a9c', '#f0e8dc'], jewel: 'hoops', light: 'dusk', smile: 0.9, teeth: 1, pose: [0.16, 0.02, 0.05] },
  { ...man, skin: 'deep', hair: 'afro', shade: 'black', glasses: 'round', wears: ['jacket', '#a87838', '#2a2422'], light: 'plum', smile: 0.7, pose: [-0.12, 0, -0.04] },
  { ...woman, skin: 'tan', hair: 'bun', shade: 'grey', age: 0.8, wears: ['wide neck', '#5c3a5c', '#d8b890'], jewel: 'studs', light: 'gold', smile: 0.8, face: [0.95, 1, 1, 0.85] },
  { ...man, skin: 'fair', hair: 'quiff', shade: 'chestnut', wears: ['scarf', '#4a4038', '#6a8a80'], light: 'blush', place: 'disc', iris: '#6c7c48', smile: 0.7, face: [0.94, 0.99, 0.95, 0.85], pose: [0.14, 0, 0.06] },
  { ...woman, skin: 'brown', hair: 'wavy', shade: 'dark', glasses: 'square', wears: ['round neck', '#d8d0c0', '#8a5a3c'], light: 'ink', place: 'window', smile: 0.7, pose: [-0.16, 0.02, 0.03] },
  { ...man, skin: 'porcelain', hair: 'none', shade: 'dark', hat: 'beret', beard: 'short', wears: ['roll neck', '#3c4a3c', '#2c2a2c'], light: 'clay', smile: 0.5, iris: '#546c7c' },
  { ...woman, skin: 'porcelain', hair: 'bob', shade: 'copper', hat: 'knitted', wears: ['scarf', '#3c4858', '#d8b060'], light: 'mist', iris: '#5c8468', freckles: 0.7, smile: 0.8, teeth: 0.8, pose: [0.15, 0.02, 0.07] },
  { ...man, skin: 'brown', hair: 'cropped', shade: 'black', beard: 'full', wears: ['round neck', '#1e2c3a', '#c89a4c'], light: 'neon', place: 'night', smile: 0.6, pose: [0.18, 0, -0.03] },
  { ...woman, skin: 'dark', hair: 'afro', shade: 'chestnut', glasses: 'sun', wears: ['wide neck', '#c8485a', '#f0c8b0'], jewel: 'hoops', light: 'sun', place: 'disc', smile: 0.8, teeth: 0.9 },
  { ...man, skin: 'tan', hair: 'parted', shade: 'white', age: 1, glasses: 'square', wears: ['shirt', '#7c94a8', '#7c94a8'], light: 'forest', place: 'leaves', smile: 0.8, eyes: [0.94, 0.84, 0.08], face: [0.98, 1.02, 1.1, 0.7] },
]

/**
 * Positions count from 1 and are padded to two digits, so the first person becomes
 * portraits/01.webp. Add new people at the end: one put in between shifts the names of all who
 * follow. A partial run of paint.ts finds its earlier entries by file name and would then keep one
 * person's picture and looks under another's number. The map runs while the module loads, so the
 * lists and palettes must be defined above it; shotOf and colour may stand below, as function
 * declarations are hoisted.
 */
export const portraits = people.map((person, i) => ({
  file: `portraits/${String(i + 1).padStart(2, '0')}.webp`,
  looks: person.looks,
  shot: shotOf(person),
}))

/**
 * Every portrait shares the same scene, size and number of exposures; people differ only in their
 * uniforms. The names of the uniforms are the link to the shader, so renaming one here means
 * renaming it there.
 */
function shotOf(person: Person): Shot {
  // Chooses between two sets of defaults for eyes and face, and also sets the fourth eye value,
  // which a person can't override.
  const she = person.looks === 'woman'
  const [skin, lips] = skins[person.skin]
  // The order is that of the palette: background, light from behind, light on the face. All three
  // are sent whatever the place is.
  const [wall, glow, key] = lights[person.light]
  const [kind, cloth, trim] = person.wears
  // For a woman without eyes of her own, the shader gets [1.04, 1.04, 0.05, 0.85]; for a man,
  // [0.98, 0.96, 0, 1.2].
  const [size, open, slant] = person.eyes ?? (she ? [1.04, 1.04, 0.05] : [0.98, 0.96, 0])
  // With ?? rather than ||, an explicit 0 stays 0 instead of turning into the default. The same
  // holds for the other numbers below.
  const smile = person.smile ?? 0.6
  // For the first person, 'wavy' becomes hair 7, 'hoops' jewel 2 and 'night' place 1; beard, hat
  // and glasses are left out and become 0. Her smile of 0.8 gives a look of 0.8, 0 and about 0.32.
  // A given face replaces the default for the looks instead of multiplying it, so [1, 1, 1, 1] is
  // not the same as leaving it out.
  return {
    scene: 'portraits/person.glsl',
    width: 640,
    height: 640,
    exposures: 14,
    rim: 0.25,
    uniforms: {
      skin: colour(skin),
      lips: colour(lips),
      iris: colour(person.iris ?? '#5a3a22'),
      hairColour: colour(shades[person.shade]),
      cloth: colour(cloth),
      trim: colour(trim),
      wall: colour(wall),
      glow: colour(glow),
      key: colour(key),
      hair: hairs.indexOf(person.hair),
      beard: beards.indexOf(person.beard ?? 'none'),
      hat: hats.indexOf(person.hat ?? 'none'),
      glasses: glasses.indexOf(person.glasses ?? 'none'),
      clothes: clothes.indexOf(kind),
      jewel: jewels.indexOf(person.jewel ?? 'none'),
      place: places.indexOf(person.place ?? 'wall'),
      age: person.age ?? 0,
      freckles: person.freckles ?? 0,
      face: person.face ?? (she ? [0.89, 0.97, 0.84, 1.05] : [1.01, 1.01, 1.04, 0.8]),
      eyes: [size, open, slant, she ? 0.85 : 1.2],
      look: [smile, person.teeth ?? 0, smile * 0.4],
      pose: person.pose ?? [0.12, 0.01, 0.03],
    },
  }
}

/** Light is added up, so colours leave the screen's curve first. */
function colour(hex: string): number[] {
  // Reads the pairs of digits at 1, 3 and 5, skipping the '#', scales them to 0 to 1 and raises
  // them to 2.2. So '#dfa588' is 223, 165 and 136, and becomes about 0.74, 0.38 and 0.25, while 00
  // and ff stay 0 and 1. The short form '#abc' won't do: nothing is left for the third pair, which
  // gives NaN.
  return [1, 3, 5].map(at => (Number.parseInt(hex.slice(at, at + 2), 16) / 255) ** 2.2)
}
