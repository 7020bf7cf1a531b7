import { version } from '../../../package.json'

export const appVersion = version

/** Grows with every build that is given out. */
export const appBuild = 333
