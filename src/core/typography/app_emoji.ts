/** The sign that asks for a coloured emoji where a character can be text as well. It is often left out. */
const colour = '\uFE0F'
const emoji = /^\p{RGI_Emoji}$/v
/** Each emoji has one of these. Most texts have none, and the list of all emoji takes a phone 0.1 s to read. */
const part = /\u20e3|[\p{Extended_Pictographic}\p{Emoji_Modifier}\p{Regional_Indicator}]/u
const drawnAsText = /(?!\p{Emoji_Presentation})\p{Emoji}(?![\uFE0F\p{Emoji_Modifier}])/gv

/** Whether a sign, as the reader sees it, is an emoji. Newer ones than the browser are none. */
export const isEmoji = (sign: string) =>
  part.test(sign) &&
  (emoji.test(sign) || emoji.test(sign.replaceAll(colour, '').replace(drawnAsText, `$&${colour}`)))
