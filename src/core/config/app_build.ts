import { pageSetting } from '@/platform/page/page_settings'
import { build, version } from '../../../package.json'

/**
 * Answers are kept under the build's name: another build may read records of another form. The page names it, so
 * that two releases of the same code differ in one small file.
 */
export const buildName = pageSetting('build') ?? `${version}+${build}`

const [name = '', number] = buildName.split('+')

export const appVersion = name

/** Grows with every build that is given out. */
export const appBuild = Number(number)
