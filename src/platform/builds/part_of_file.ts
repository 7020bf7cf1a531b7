/** Players ask for films in parts, and those of iPhones take nothing else. */
export async function partOf(file: Response, { headers }: Request): Promise<Response> {
  const [, from, to] = /^bytes=(\d+)-(\d*)$/.exec(headers.get('range') ?? '') ?? []
  if (from === undefined) return file
  const all = await file.blob()
  const part = all.slice(Number(from), to ? Number(to) + 1 : all.size, all.type)
  if (part.size === 0) return new Response(null, { status: 416 })
  return new Response(part, {
    status: 206,
    headers: {
      'content-range': `bytes ${from}-${Number(from) + part.size - 1}/${all.size}`,
      'content-length': `${part.size}`,
    },
  })
}
