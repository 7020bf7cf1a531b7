/*
 * Turns the name of a filter into one colour matrix. The table of films holds the numbers, and
 * both the type of the names and their list for display are taken from it, so that a new row is
 * enough for a new filter. `filterMatrix` looks its row up and joins four steps into a single
 * matrix, which `coloursOf` puts before those of the sliders.
 */
import { between, type ColourMatrix, contrast, exposure, inTurn, type Rgb, saturation } from './colour_matrix'

/** How strong its contrasts and colours are, what black and white become, and how much light it gets. */
type Film = readonly [
  name: string,
  contrast: number,
  saturation: number,
  black: string,
  white: string,
  light: number,
]

/**
 * For contrast, saturation and light, 1 changes nothing; a saturation of 0, as in Inkwell and
 * Moon, leaves only greys. `as const` keeps each name as a literal type, while `satisfies` checks
 * the rows without widening them to `string`.
 */
const films = [
  ['AddictiveBlue', 1.07, 0.85, '#08183d', '#d8ecff', 1.04],
  ['AddictiveRed', 1.07, 0.9, '#330811', '#ffe2d6', 1.04],
  ['Aden', 0.91, 0.8, '#1b1422', '#fff2dc', 1.04],
  ['Amaro', 1.07, 1.13, '#11141e', '#fffadf', 1.1],
  ['Ashby', 0.96, 1.1, '#1d1409', '#fff0c4', 1.06],
  ['Brannan', 1.25, 0.7, '#120f0a', '#f7efd0', 1],
  ['Brooklyn', 0.96, 0.95, '#0e1f1e', '#f6f5d8', 1.08],
  ['Charmes', 1.1, 1.2, '#1c0a19', '#fff0ea', 1.02],
  ['Clarendon', 1.18, 1.23, '#04101d', '#f2ffff', 1.03],
  ['Crema', 0.93, 0.7, '#191613', '#f6efe2', 1.03],
  ['Dogpatch', 1.28, 0.85, '#0a0c0a', '#fbfbee', 1.05],
  ['Earlybird', 1.04, 0.75, '#26170c', '#ffeec0', 0.98],
  ['1977', 0.96, 1.03, '#3c1b27', '#ffe4dc', 1.03],
  ['Gingham', 0.85, 0.75, '#2b2b33', '#f4f3ec', 1.05],
  ['Ginza', 1.1, 1.06, '#140c04', '#fff4d8', 1.11],
  ['Hefe', 1.25, 1.23, '#120801', '#fff0ce', 1],
  ['Helena', 1, 1.06, '#081b1b', '#fff0da', 1.05],
  ['Hudson', 1.1, 0.95, '#0c152a', '#eef6ff', 1.08],
  ['Inkwell', 1.1, 0, '#000000', '#ffffff', 1.02],
  ['Juno', 1.1, 1.26, '#050a0d', '#fffbd6', 1.03],
  ['Kelvin', 1.07, 1.2, '#260c03', '#ffd890', 1.03],
  ['Lark', 1.04, 1.13, '#060a0e', '#fbfdff', 1.16],
  ['Lo-Fi', 1.35, 1.29, '#000000', '#ffffff', 1],
  ['Ludwig', 1.06, 0.85, '#080504', '#fff8ee', 1.1],
  ['Maven', 1.04, 0.9, '#191b0a', '#f2e6c8', 0.98],
  ['Mayfair', 1.05, 1.15, '#26101c', '#ffe8dc', 1.14],
  ['Moon', 0.96, 0, '#1b1f25', '#f0f4fa', 1.05],
  ['Nashville', 0.96, 1.06, '#251641', '#ffe8c0', 1.06],
  ['Perpetua', 1, 1.06, '#061722', '#f6ffe6', 1.05],
  ['Reyes', 0.81, 0.65, '#362c24', '#fff4e2', 1.08],
  ['Rise', 0.93, 1, '#241711', '#fff0d2', 1.11],
  ['Sierra', 0.92, 0.82, '#2e1a12', '#ffe9d8', 1.1],
  ['Skyline', 1.14, 1.16, '#080815', '#fff8f4', 1.08],
  ['Slumber', 0.89, 0.6, '#1d170a', '#f0e4c4', 1],
  ['Stinson', 0.89, 0.9, '#1e1414', '#fff6f0', 1.13],
  ['Sutro', 1.1, 0.65, '#140a15', '#d8c8c0', 0.95],
  ['Toaster', 1.18, 0.95, '#2c0a06', '#ffdf9c', 1],
  ['Valencia', 0.98, 1.06, '#221006', '#ffeed4', 1.06],
  ['Vesper', 1.14, 0.55, '#0d101d', '#ffdcb4', 0.98],
  ['Walden', 0.93, 0.9, '#0a244e', '#fff6b8', 1.1],
  ['Willow', 0.93, 0.06, '#221d1b', '#faf4ea', 1.05],
  ['X-Pro II', 1.31, 1.16, '#030c1e', '#fff2be', 1.02],
] as const satisfies readonly Film[]

/**
 * A `Look` keeps its filter by this name, and a history can be written as JSON: after a row is
 * renamed, an edit saved under the old name finds no film.
 */
export type FilterName = (typeof films)[number][0]

export const filterNames: readonly FilterName[] = films.map(([name]) => name)

export function filterMatrix(name: FilterName): ColourMatrix {
  // The type guarantees a match. A name that was cast to it from elsewhere may find nothing, and
  // the destructuring then throws.
  const [, contrasts, colours, black, white, light] = films.find(film => film[0] === name)!
  // The order counts: black and white get their new colours last, so the steps before cannot shift
  // these two.
  return inTurn([exposure(light), contrast(contrasts), saturation(colours), between(rgb(black), rgb(white))])
}

/**
 * Needs the form `#rrggbb`: the pairs begin at 1, 3 and 5, after the sign. So `#08183d` gives 8,
 * 24 and 61, each divided by 255: about 0.03, 0.09 and 0.24.
 */
const rgb = (colour: string) =>
  [1, 3, 5].map(at => Number.parseInt(colour.slice(at, at + 2), 16) / 255) as unknown as Rgb
