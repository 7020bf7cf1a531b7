import type { Shot } from './darkroom'

/** What members put behind their profiles, by the name that the app gives it; the scene's name follows from it. */
const pictures: Record<string, Partial<Shot>> = {
  emeraldVilla: {},
  burgundyLounge: {},
  midnightCity: {
    scene: 'photos/skyline.glsl',
    glow: 0.2,
    uniforms: { variant: 1, view: [0.1, 0.12, 0.72] },
  },
  goldOnyx: {},
  alpineLake: {},
  mediterraneanMarina: {},
  desertCourtyard: {},
  grandLibrary: {},
  autumnGarden: {},
  winterChalet: {
    scene: 'photos/cabin_in_snow.glsl',
    gain: 0.3,
    uniforms: { view: [0.06, -0.12, 0.72] },
  },
}

/** These move: their time runs in a circle. */
const loops: Record<string, Partial<Shot>> = {
  aurora: {
    scene: 'photos/northern_lights.glsl',
    gain: 0.6,
    uniforms: { variant: 1, view: [0.1, 0.35, 0.8] },
  },
  lighthouse: {},
  pocketWatch: {},
  orchid: {},
  saturn: {},
  kyotoGarden: {},
  neonTokyo: {},
  coralReef: {},
  lanternValley: {},
  violetStorm: {},
  crystalCave: {},
}

const shotsOf = (chosen: typeof pictures) =>
  Object.entries(chosen).map(([name, shot]) => ({
    file: `backgrounds/${name}`,
    shot: {
      scene: `backgrounds/${name.replace(/[A-Z]/g, letter => `_${letter.toLowerCase()}`)}.glsl`,
      width: 900,
      height: 1260,
      glow: 0.15,
      ...shot,
    },
  }))

export const stillBackdrops = shotsOf(pictures)
export const movingBackdrops = shotsOf(loops)
