const palette = [
  '#ff6b6b',
  '#ff9f43',
  '#7bed9f',
  '#1dd1a1',
  '#48dbfb',
  '#54a0ff',
  '#a29bfe',
  '#d980fa',
  '#ff9ff3',
  '#b8e994',
  '#ff7f50',
  '#7fdbda',
]

/** A member's name has one colour in every stream and on every phone. */
export function chatNameColor(id: string): string {
  let hash = 0x811c9dc5
  for (let i = 0; i < id.length; i++) hash = Math.imul(hash ^ id.charCodeAt(i), 16777619) >>> 0
  return palette[hash % palette.length]!
}
