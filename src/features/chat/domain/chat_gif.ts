/** The stickers that move, by the service's names for them. */
export const chatGifs = { accordion: 'accordion', 'trumpet-festival': 'trumpetFestival' } as const

export type ChatGif = (typeof chatGifs)[keyof typeof chatGifs]

export const wireIdOf = (gif: ChatGif) =>
  (Object.keys(chatGifs) as (keyof typeof chatGifs)[]).find(id => chatGifs[id] === gif)!
