/** What a text emoji is drawn in colour with, and what is often left out. */
const colour = '\uFE0F'
const emoji = /^\p{RGI_Emoji}$/v
/** In each of them is one of these. The list of all takes a phone a tenth of a second to read, and most texts have none. */
const part = /\u20e3|[\p{Extended_Pictographic}\p{Emoji_Modifier}\p{Regional_Indicator}]/u
const drawnAsText = /(?!\p{Emoji_Presentation})\p{Emoji}(?![\uFE0F\p{Emoji_Modifier}])/gv

/** Whether a sign, as the reader sees it, is an emoji. Newer ones than the browser are none. */
export const isEmoji = (sign: string) =>
  part.test(sign) &&
  (emoji.test(sign) || emoji.test(sign.replaceAll(colour, '').replace(drawnAsText, `$&${colour}`)))
