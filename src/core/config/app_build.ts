import { version } from '../../../package.json'

export const appVersion = version

/** Grows with every build that is given out. */
export const appBuild = 333

/** What an answer was kept by: another one may read records of another form. */
export const buildName = `${appVersion}+${appBuild}`
