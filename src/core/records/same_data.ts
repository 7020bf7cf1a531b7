/** Whether two pieces of a record say the same: texts, numbers, times, and lists and objects of them. */
export function sameData(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true
  if (typeof a !== 'object' || typeof b !== 'object' || a === null || b === null) return false
  if (a instanceof Date || b instanceof Date)
    return a instanceof Date && b instanceof Date && a.getTime() === b.getTime()
  if (Array.isArray(a) !== Array.isArray(b)) return false
  const names = Object.keys(a)
  return (
    names.length === Object.keys(b).length &&
    names.every(name => Object.hasOwn(b, name) && sameData(a[name as never], b[name as never]))
  )
}

export function changedFields<T extends object>(before: T, after: T): string[] {
  const fields = new Set([...Object.keys(before), ...Object.keys(after)])
  return [...fields].filter(field => !sameData(before[field as keyof T], after[field as keyof T]))
}

/** Takes these fields from a copy. All others stay the same objects, so views know what they need not draw again. */
export function withFields<T extends object>(record: T, copy: T, fields: readonly string[]): T {
  const changed = { ...record }
  for (const field of fields as (keyof T)[]) {
    if (field in copy) changed[field] = copy[field]
    else delete changed[field]
  }
  return changed
}

/** What `after` says, with the parts of `before` that say the same. */
export const renewed = <T extends object>(before: T, after: T): T =>
  withFields(before, after, changedFields(before, after))
