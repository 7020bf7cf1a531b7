/** What the page itself says, in a `<meta>` of this name. Workers and tests have no page. */
export function pageSetting(name: string): string | undefined {
  return globalThis.document?.querySelector<HTMLMetaElement>(`meta[name="${name}"]`)?.content
}
