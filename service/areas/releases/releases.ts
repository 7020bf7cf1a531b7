import { createHash } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { FastifyInstance, FastifyReply } from 'fastify'
import { appDirectory, typeOf } from '../../kit/app_files'
import { expect, flag, integer, object, optional, text } from '../../kit/checks'
import { Refusal } from '../../kit/refusal'

const releaseChecks = object({
  versionCode: integer(1),
  versionName: text({ pattern: /^\d+\.\d+\.\d+$/ }),
  /** With a wrong byte in it. */
  damaged: optional(flag),
  /** Unable to start. */
  broken: optional(flag),
})

type Edition = ReturnType<typeof releaseChecks>

const page = 'index.html'
const list = 'release_files.json'

const digestOf = (content: Buffer | string) => createHash('sha256').update(content).digest('hex')

/** What this service gives out as newer builds is the one that it serves, under another version. */
export class Releases {
  readonly #editions = new Map<number, Edition>()
  readonly #withdrawn = new Set<number>()
  #latest: Edition | undefined

  publish(edition: Edition) {
    this.#editions.set(edition.versionCode, edition)
    this.#withdrawn.delete(edition.versionCode)
    this.#latest = edition
  }

  withdraw() {
    if (this.#latest) this.#withdrawn.add(this.#latest.versionCode)
    this.#latest = undefined
  }

  /** Of the build that a browser without a copy opens. */
  readonly pageNow = (content: Buffer) => (this.#latest ? pageOf(this.#latest, content) : content)

  async manifest() {
    if (!this.#latest) return readBuilt('release.json')
    const { versionCode, versionName } = this.#latest
    const { content, size } = await this.#list(this.#latest)
    return {
      versionCode,
      versionName,
      url: `/releases/${versionCode}/${list}`,
      size,
      sha256: digestOf(content),
    }
  }

  async file(versionCode: number, path: string) {
    if (this.#withdrawn.has(versionCode)) throw new Refusal(410, 'release_withdrawn')
    const edition = this.#editions.get(versionCode)
    if (!edition) throw new Refusal(404, 'not_found')
    if (path === list) return (await this.#list(edition)).content
    const content = await readBuilt(path)
    if (path !== page) return content
    const whole = pageOf(edition, content)
    // The last one ends a line.
    return edition.damaged ? Buffer.concat([whole.subarray(0, -1), Buffer.from(' ')]) : whole
  }

  async #list(edition: Edition) {
    const built: { files: { path: string; size: number; sha256: string }[] } = JSON.parse(
      String(await readBuilt(list)),
    )
    const content = pageOf(edition, await readBuilt(page))
    const files = built.files.map(file =>
      file.path === `/${page}` ? { ...file, size: content.length, sha256: digestOf(content) } : file,
    )
    const size = files.reduce((sum, file) => sum + file.size, 0)
    return { content: Buffer.from(JSON.stringify({ ...built, files })), size }
  }
}

/** The one file in which it differs from the build that is served. */
function pageOf({ versionName, versionCode, broken }: Edition, content: Buffer) {
  const named = String(content).replace(/(name="build" content=)"[^"]*"/, `$1"${versionName}+${versionCode}"`)
  return Buffer.from(broken ? named.replace(/<script type="module"[^>]*><\/script>/, '') : named)
}

function readBuilt(path: string) {
  return readFile(join(appDirectory, path)).catch(() => {
    throw new Refusal(404, 'not_found')
  })
}

export function releaseControls(control: FastifyInstance, releases: Releases) {
  control.post('/releases', async (request, reply) => {
    releases.publish(expect(releaseChecks, request.body))
    return reply.code(204).send()
  })
  control.delete('/releases', async (_, reply) => {
    releases.withdraw()
    return reply.code(204).send()
  })
}

/** Open to other origins: the app may come from elsewhere. */
export function releaseFiles(app: FastifyInstance, releases: Releases) {
  const send = (reply: FastifyReply, path: string, content: unknown) =>
    reply
      .type(typeOf(path))
      .header('cache-control', 'no-cache')
      .header('access-control-allow-origin', '*')
      .header('cross-origin-resource-policy', 'cross-origin')
      .send(content)

  app.get('/release.json', async (_, reply) => send(reply, 'release.json', await releases.manifest()))
  app.get(`/${list}`, async (_, reply) => send(reply, list, await readBuilt(list)))
  app.get<{ Params: { code: string; '*': string } }>('/releases/:code/*', async ({ params }, reply) => {
    const path = params['*']
    // The server has resolved what leads out of the folder.
    if (path.split('/').includes('..')) throw new Refusal(404, 'not_found')
    return send(reply, path, await releases.file(Number(params.code), path))
  })
}
