import { texts } from '../l10n/texts'

/** What members of Tavo+ may choose for their avatar frame and for the highlight of their comments. */
export const tavoPlusColors = ['gold', 'burgundy', 'moon', 'aurora'] as const

export type TavoPlusColor = (typeof tavoPlusColors)[number]

/** Where one colour stands alone, it is the light tone. */
export const tavoPlusTones: Record<TavoPlusColor, { light: string; dark: string }> = {
  gold: { light: '#e9c891', dark: '#bd822f' },
  burgundy: { light: '#f6bccf', dark: '#a7345a' },
  moon: { light: '#dbdcff', dark: '#7775bf' },
  aurora: { light: '#a4f2d2', dark: '#278c80' },
}

export const tavoPlusColorNames = texts<Record<TavoPlusColor, string>>({
  en: {
    gold: 'Golden Trail',
    burgundy: 'Burgundy Velvet',
    moon: 'Moon Ring',
    aurora: 'Northern Lights',
  },
  ru: {
    gold: 'Золотой шлейф',
    burgundy: 'Бордовый бархат',
    moon: 'Лунное кольцо',
    aurora: 'Северное сияние',
  },
})
