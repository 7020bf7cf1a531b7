/** The code that an invitation link carries; the code itself is for the service to judge. */
export function inviteCodeFromLink({ linkBase }: { linkBase: URL }, link: URL): string | undefined {
  const base = segmentsOf(linkBase)
  const segments = segmentsOf(link)
  const isBelow = segments.length === base.length + 1 && base.every((segment, i) => segment === segments[i])
  if (link.origin !== linkBase.origin || !isBelow) return undefined
  try {
    return decodeURIComponent(segments.at(-1)!)
  } catch {
    return undefined
  }
}

const segmentsOf = ({ pathname }: URL) => pathname.split('/').filter(segment => segment !== '')
