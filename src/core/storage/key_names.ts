/** The file of a key: its name holds the whole key, in letters that every file system takes. */
export function fileOfKey(key: string): string {
  const bytes = new TextEncoder().encode(key)
  const base64 = btoa(Array.from(bytes, byte => String.fromCharCode(byte)).join(''))
  return `${base64.replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '')}.json`
}

export function keyOfFile(name: string): string {
  const base64 = name.slice(0, -'.json'.length).replaceAll('-', '+').replaceAll('_', '/')
  return new TextDecoder().decode(Uint8Array.from(atob(base64), byte => byte.charCodeAt(0)))
}
