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
const typeOf = (file: string) => types[extname(file)] ?? 'application/octet-stream'
const squeezable = /^(text|application|image\/svg)/

const encodings = {
  br: (bytes: Buffer) =>
    promisify(brotliCompress)(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: 5 } }),
  gzip: promisify(gzip),
}

/** Where the build lies. */
export const appDirectory = fileURLToPath(new URL('../../.cache/app', import.meta.url))

/** Gives a file of the app by its path, and what changes with its content. */
export type Files = (path: string) => Promise<{ tag: string; read: () => Promise<Buffer> } | undefined>

export function filesIn(directory: string): Files {
  return async path => {
    const file = join(directory, path)
    const found = await stat(file).catch(() => undefined)
    return found?.isFile() ? { tag: found.mtimeMs.toString(36), read: () => readFile(file) } : undefined
  }
}

/** The built app, as a web server would send it: compressed, and kept by the browser as long as it may be. */
export function appFiles(app: FastifyInstance, files: Files) {
  const compressed = new Map<string, Promise<Buffer>>()

  app.get('/*', async (request, reply) => {
    let path: string
    try {
      path = normalize(decodeURIComponent(pathOf(request)))
    } catch {
      throw new Refusal(400, 'invalid_path')
    }
    let file = await files(path)
    // A location may end in a username with a dot, so an extension alone does not make it a file.
    const isOpening = request.headers.accept?.includes('text/html') || extname(path) === ''
    // In place of a script, browsers would keep the page for a year.
    const isAsset = path.startsWith('/assets/')
    if (!file && isOpening && !isAsset) {
      path = '/index.html'
      file = await files(path)
    }
    if (!file) {
      reply.header('cache-control', 'no-store')
      throw new Refusal(404, 'not_found')
    }

    const tag = `W/"${file.tag}"`
    const type = typeOf(path)
    reply
      .type(type)
      .header('cache-control', isAsset ? 'public, max-age=31536000, immutable' : 'no-cache')
      .header('etag', tag)
      .header('vary', 'accept-encoding')
      .header('x-content-type-options', 'nosniff')
    // Nobody shows the signed-in app within a page of their own, or keeps a hand on a window that they have opened it in.
    if (path === '/index.html')
      reply
        .header('content-security-policy', "frame-ancestors 'none'")
        .header('cross-origin-opener-policy', 'same-origin')
    if (request.headers['if-none-match'] === tag) return reply.code(304).send()

    const accepted = String(request.headers['accept-encoding'] ?? '')
    const encoding = (['br', 'gzip'] as const).find(each => accepted.includes(each))
    if (!encoding || !squeezable.test(type)) return file.read()
    const key = `${encoding} ${tag} ${path}`
    if (!compressed.has(key)) compressed.set(key, file.read().then(encodings[encoding]))
    return reply.header('content-encoding', encoding).send(await compressed.get(key))
  })
}
