/** In hexadecimal digits. */
export async function sha256(content: BufferSource): Promise<string> {
  const hash = await crypto.subtle.digest('SHA-256', content)
  // Without the padding, byte 10 would give "a" instead of "0a".
  return Array.from(new Uint8Array(hash), byte => byte.toString(16).padStart(2, '0')).join('')
}
