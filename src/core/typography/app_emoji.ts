/** What a text emoji is drawn in colour with, and what is often left out. */
const colour = '\uFE0F'
const emoji = /^\p{RGI_Emoji}$/v
const drawnAsText = /(?!\p{Emoji_Presentation})\p{Emoji}(?![\uFE0F\p{Emoji_Modifier}])/gv

/** Whether a sign, as the reader sees it, is an emoji. Newer ones than the browser are none. */
export const isEmoji = (sign: string) =>
  emoji.test(sign) || emoji.test(sign.replaceAll(colour, '').replace(drawnAsText, `$&${colour}`))
