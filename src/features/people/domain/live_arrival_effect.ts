import type { TavoPlusColor } from '@/core/appearance/tavo_plus_color'

/** How a member of Tavo+ enters a stream. Each has the name and the colour of one of Tavo+. */
export const liveArrivalColors = {
  goldRibbon: 'gold',
  velvet: 'burgundy',
  moonRing: 'moon',
  aurora: 'aurora',
} as const satisfies Record<string, TavoPlusColor>

export type LiveArrivalEffect = keyof typeof liveArrivalColors

export const liveArrivalEffects = Object.keys(liveArrivalColors) as LiveArrivalEffect[]
