import { isPlain } from './same_members'

/**
 * Makes one member for each key. Keys are compared by value: small objects and arrays of plain data too.
 * Any other object, such as one with functions in it, is its own key.
 */
export function keyed<K, Member extends { recipe: object }>(make: (key: K) => Member): (key: K) => Member {
  // A member lives as long as somebody uses it, so that a long evening of chats leaves nothing behind.
  const members = new Map<unknown, WeakRef<Member>>()
  // By recipe, since a scope that keeps the thing alive holds only that.
  const inUse = new WeakMap<object, Member>()
  const collected = new FinalizationRegistry<unknown>(id => {
    if (!members.get(id)?.deref()) members.delete(id)
  })
  return key => {
    const id = identityOf(key)
    let member = members.get(id)?.deref()
    if (!member) {
      member = make(key)
      members.set(id, new WeakRef(member))
      inUse.set(member.recipe, member)
      collected.register(member, id)
    }
    return member
  }
}

function identityOf(key: unknown): unknown {
  if (typeof key !== 'object' || key === null) return key
  const text = textOf(key)
  return text === undefined ? key : `\0${text}`
}

/** The same text for equal data, in whatever order its members were written; nothing for what is not data. */
function textOf(value: unknown): string | undefined {
  if (typeof value === 'function' || typeof value === 'symbol') return undefined
  if (typeof value === 'string') return JSON.stringify(value)
  if (typeof value !== 'object' || value === null) return `${typeof value === 'bigint' ? 'n' : ''}${value}`
  const isList = Array.isArray(value)
  if (!isList && !isPlain(value)) return undefined
  const parts: string[] = []
  for (const [name, member] of Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1))) {
    if (member === undefined && !isList) continue
    const text = textOf(member)
    if (text === undefined) return undefined
    parts.push(isList ? text : `${JSON.stringify(name)}:${text}`)
  }
  return isList ? `[${parts}]` : `{${parts}}`
}
