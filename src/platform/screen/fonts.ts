/**
 * A typeface comes in pieces, one for each script, and a canvas asks for none: it draws in another face what is not
 * there. `font`: as in a style sheet.
 */
export const hasLetters = (font: string, text: string) => document.fonts.check(font, text)

/** Never fails: without a network, another face has to do. */
export async function loadLetters(font: string, text: string): Promise<void> {
  await document.fonts.load(font, text).catch(() => {})
}
