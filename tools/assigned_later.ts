export interface Node {
  readonly type: string
  readonly start: number
  readonly end: number
  readonly [key: string]: unknown
}

interface Scope {
  readonly names: Set<string>
  readonly around?: Scope
  readonly isFunction: boolean
}

/** The names at the top of a script to which one of its functions assigns, and where. */
export function assignedLater(script: object): Map<string, number> {
  const top: Scope = { names: new Set(), isFunction: true }
  // A name may be declared below its use, so they are looked up once all are known.
  const assigned: { name: string; scope: Scope; at: number }[] = []

  const visit = (node: Node, scope: Scope): void => {
    const within = (isFunction: boolean): Scope => ({ names: new Set(), around: scope, isFunction })
    const declare = (pattern: unknown, where: Scope) => {
      for (const name of namesIn(pattern)) where.names.add(name)
    }
    switch (node.type) {
      case 'FunctionDeclaration':
      case 'FunctionExpression':
      case 'ArrowFunctionExpression':
        if (node.type === 'FunctionDeclaration') declare(node.id, scope)
        scope = within(true)
        if (node.type === 'FunctionExpression') declare(node.id, scope)
        declare(node.params, scope)
        break
      case 'ClassDeclaration':
        declare(node.id, scope)
        break
      case 'VariableDeclaration': {
        let where = scope
        if (node.kind === 'var') while (!where.isFunction) where = where.around!
        for (const { id } of childrenOf(node)) declare(id, where)
        break
      }
      case 'BlockStatement':
      case 'ForStatement':
      case 'ForInStatement':
      case 'ForOfStatement':
      case 'SwitchStatement':
      case 'CatchClause':
        scope = within(false)
        if (node.type === 'CatchClause') declare(node.param, scope)
        break
    }
    const target = { AssignmentExpression: node.left, UpdateExpression: node.argument }[node.type]
    const changed = /^For(In|Of)/.test(node.type) ? node.left : target
    for (const name of namesIn(changed)) assigned.push({ name, scope, at: node.start })
    for (const child of childrenOf(node)) visit(child, scope)
  }
  for (const child of childrenOf(script)) visit(child, top)

  const later = assigned.filter(({ name, scope }) => {
    let isLater = false
    for (let each = scope; each !== top; each = each.around!) {
      if (each.names.has(name)) return false
      isLater ||= each.isFunction
    }
    return isLater && top.names.has(name)
  })
  return new Map(later.map(({ name, at }) => [name, at]))
}

const isNode = (value: unknown): value is Node =>
  typeof value === 'object' && value !== null && typeof (value as Node).type === 'string'

export const childrenOf = (node: object): Node[] => Object.values(node).flat().filter(isNode)

/** What a pattern gives a value to: `a`, or `{ a, b: [c = 1] }`. */
function namesIn(pattern: unknown): string[] {
  if (Array.isArray(pattern)) return pattern.flatMap(namesIn)
  if (!isNode(pattern)) return []
  switch (pattern.type) {
    case 'Identifier':
      return [String(pattern.name)]
    case 'ObjectPattern':
      return namesIn(pattern.properties)
    case 'ArrayPattern':
      return namesIn(pattern.elements)
    case 'Property':
      return namesIn(pattern.value)
    case 'AssignmentPattern':
      return namesIn(pattern.left)
    case 'RestElement':
      return namesIn(pattern.argument)
    default:
      return []
  }
}
