import tavo from '../package.json' with { type: 'json' }

/** The build that comes after the one on this machine, or after so many others. */
export const nextBuild = (steps = 1) => ({
  versionCode: tavo.build + steps,
  versionName: tavo.version.replace(/\d+$/, last => `${Number(last) + steps}`),
})
