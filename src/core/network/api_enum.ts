/** A value of the service that this version of the app does not know; a list leaves such an item out. */
export class UnknownApiValue extends Error {
  override readonly name = 'UnknownApiValue'

  constructor(
    readonly typeName: string,
    readonly value: unknown,
  ) {
    super(`Unknown ${typeName} from the API: ${String(value)}`)
  }
}

/**
 * The members of an enumeration as the service names them: a list, whose names follow from the members
 * (`postShare` travels as "POST_SHARE"), or an object from the service's name to the member.
 */
export type ApiEnum<T extends string> = readonly T[] | { readonly [wireName: string]: T }

export function apiName(member: string): string {
  return member.replace(/[A-Z]/g, '_$&').toUpperCase()
}

export function findByApiName<T extends string>(members: ApiEnum<T>, value: unknown): T | undefined {
  if (isList(members)) return members.find(member => apiName(member) === value)
  return typeof value === 'string' && Object.hasOwn(members, value) ? members[value] : undefined
}

export function byApiName<T extends string>(members: ApiEnum<T>, value: unknown, typeName: string): T {
  const member = findByApiName(members, value)
  if (member === undefined) throw new UnknownApiValue(typeName, value)
  return member
}

// Array.isArray does not recognise readonly lists.
function isList<T extends string>(members: ApiEnum<T>): members is readonly T[] {
  return Array.isArray(members)
}
