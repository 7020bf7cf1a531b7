import { FormatError } from '@/core/json'

/** Below zero when `a` is the lower one. What follows a "+" does not count. */
export function compareAppVersions(a: string, b: string): number {
  const [ours, theirs] = [numbersOf(a), numbersOf(b)]
  const at = ours.findIndex((number, place) => number !== theirs[place])
  return at < 0 ? 0 : ours[at]! - theirs[at]!
}

function numbersOf(version: string): number[] {
  const plain = version.split('+', 1)[0]!
  if (!/^\d+\.\d+\.\d+$/.test(plain)) throw new FormatError(`Invalid app version: ${version}`)
  return plain.split('.').map(Number)
}
