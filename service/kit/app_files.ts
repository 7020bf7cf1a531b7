import { createHash } from 'node:crypto'
import { readFile, stat } from 'node:fs/promises'
import { extname, join, normalize } from 'node:path'
import { fileURLToPath } from 'node:url'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'
import type { FastifyInstance } from 'fastify'
import { pathOf } from './faults'
import { Refusal } from './refusal'

const types: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.map': 'application/json; charset=utf-8',
  '.webmanifest': 'application/manifest+json; charset=utf-8',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.woff2': 'font/woff2',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.avif': 'image/avif',
  '.ico': 'image/x-icon',
  '.mp3': 'audio/mpeg',
  '.ogg': 'audio/ogg',
  '.mp4': 'video/mp4',
  '.webm': 'video/webm',
}
export const typeOf = (file: string) => types[extname(file)] ?? 'application/octet-stream'
const squeezable = /^(text|application|image\/svg)/

const encodings = {
  br: (bytes: Buffer) =>
    promisify(brotliCompress)(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: 5 } }),
  gzip: promisify(gzip),
}

/** Where the build lies. */
export const appDirectory = fileURLToPath(new URL('../../dist', import.meta.url))

/**
 * The built app, as a web server would send it: compressed, and kept by the browser as long as it may be. `pageNow` may
 * change the page.
 */
export function appFiles(
  app: FastifyInstance,
  directory: string,
  pageNow: (content: Buffer) => Buffer = content => content,
) {
  const compressed = new Map<string, Promise<Buffer>>()

  async function modified(file: string) {
    const found = await stat(file).catch(() => undefined)
    return found?.isFile() ? found.mtimeMs : undefined
  }

  app.get('/*', async (request, reply) => {
    let path: string
    try {
      path = normalize(decodeURIComponent(pathOf(request)))
    } catch {
      throw new Refusal(400, 'invalid_path')
    }
    let file = join(directory, path)
    let time = await modified(file)
    // A location may end in a username with a dot, so an extension alone does not make it a file.
    const isOpening = request.headers.accept?.includes('text/html')
    if (time === undefined && (isOpening || extname(path) === '')) {
      file = join(directory, 'index.html')
      time = await modified(file)
    }
    if (time === undefined) throw new Refusal(404, 'not_found')

    const isPage = file === join(directory, 'index.html')
    const page = isPage ? pageNow(await readFile(file)) : undefined
    const tag = `W/"${page ? createHash('sha256').update(page).digest('hex') : time.toString(36)}"`
    reply
      .type(typeOf(file))
      .header(
        'cache-control',
        path.startsWith('/assets/') ? 'public, max-age=31536000, immutable' : 'no-cache',
      )
      .header('etag', tag)
      .header('vary', 'accept-encoding')
      .header('x-content-type-options', 'nosniff')
    if (request.headers['if-none-match'] === tag) return reply.code(304).send()

    const accepted = String(request.headers['accept-encoding'] ?? '')
    const encoding = (['br', 'gzip'] as const).find(each => accepted.includes(each))
    if (!encoding || !squeezable.test(typeOf(file))) return page ?? readFile(file)
    const key = `${encoding} ${tag} ${file}`
    if (!compressed.has(key))
      compressed.set(key, Promise.resolve(page ?? readFile(file)).then(encodings[encoding]))
    return reply.header('content-encoding', encoding).send(await compressed.get(key))
  })
}
