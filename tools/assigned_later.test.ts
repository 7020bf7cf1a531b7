import { parseAst } from 'vite'
import { expect, test } from 'vitest'
import { assignedLater } from './assigned_later'

test.each<[string, string[]]>([
  ['let a; function change() { a = 1 }', ['a']],
  ['let a; const change = () => a++', ['a']],
  ['let a, b; const change = () => { [{ x: a = 1, ...b }] = [] }', ['a', 'b']],
  ['let a; const change = all => { for (a of all); }', ['a']],
  ['const change = () => { a = 1 }; var a', ['a']],
  ['const change = () => { { let a } a = 1 }; let a', ['a']],
  // Assigned while the script runs, before other files get the value.
  ['let a; a = 1; for (const each of []) a = each', []],
  // The function has another variable of that name.
  ['let a; function other(a) { a = 1 }', []],
  ['let a; function other() { if (a) { var a } a = 1 }', []],
  ['let a; const other = () => { try {} catch ({ a }) { a = 1 } }', []],
  ['let a; const other = () => { for (let a = 0; ; a++); }', []],
])('%s', (code, names) => expect([...assignedLater(parseAst(code)).keys()]).toEqual(names))
