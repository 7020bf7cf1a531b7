import { createHash } from 'node:crypto'
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { FastifyInstance } from 'fastify'
import { appDirectory, type Files, filesIn } from '../../kit/app_files'
import { expect, flag, integer, object, optional, text } from '../../kit/checks'

const releaseChecks = object({
  /** Left out, both count on from the version that is given out now. */
  versionCode: optional(integer(1)),
  versionName: optional(text({ pattern: /^\d+\.\d+\.\d+$/ })),
  /** With a wrong byte in it, which the app must notice. */
  damaged: optional(flag),
  /** Made so that the app cannot start. */
  broken: optional(flag),
})

type Edition = ReturnType<typeof releaseChecks>
type Named = Edition & { readonly versionCode: number; readonly versionName: string }

interface Listed {
  readonly path: string
  readonly size: number
  readonly sha256: string
}

const page = '/index.html'
const worker = '/service_worker.js'
const list = '/release_files.json'
const manifest = '/release.json'

const digestOf = (content: Buffer) => createHash('sha256').update(content).digest('hex')

/** The build that lies on this machine, until another one is deployed in its place. */
export class Releases {
  readonly #built = filesIn(appDirectory)
  #deployed: ReadonlyMap<string, Buffer> | undefined

  readonly files: Files = async path => {
    if (!this.#deployed) return this.#built(path)
    const content = this.#deployed.get(path)
    return content && { tag: digestOf(content), read: async () => content }
  }

  async deploy(edition: Edition) {
    const now = JSON.parse(String(await (await this.files(manifest))!.read()))
    const { versionCode = now.versionCode + 1 } = edition
    const versionName = edition.versionName ?? now.versionName.replace(/\d+$/, versionCode)
    this.#deployed = await rebuilt({ ...edition, versionCode, versionName })
  }

  withdraw() {
    this.#deployed = undefined
  }
}

/**
 * The same build as changed code would make it: under another version, with a worker of its own and other names of
 * scripts and styles. Nothing is left of the one before: no deployment can do worse to the phones that still run it.
 */
async function rebuilt({ versionCode, versionName, damaged, broken }: Named) {
  const all = await readdir(appDirectory, { recursive: true, withFileTypes: true })
  const paths = all
    .filter(entry => entry.isFile())
    .map(entry => join(entry.parentPath, entry.name).slice(appDirectory.length).replaceAll('\\', '/'))
  const names = new Set(paths.map(path => /^\/assets\/(.*\.(?:js|css))$/.exec(path)?.[1]))
  const renamed = (text: string) =>
    text.replace(/[\w.-]+\.(?:js|css)\b/g, name => (names.has(name) ? `${versionCode}-${name}` : name))

  const files = new Map<string, Buffer>()
  for (const path of paths) {
    const content = await readFile(join(appDirectory, path))
    files.set(renamed(path), /\.(js|css|html)$/.test(path) ? Buffer.from(renamed(String(content))) : content)
  }
  const change = (path: string, edit: (text: string) => string) =>
    files.set(path, Buffer.from(edit(String(files.get(path)))))

  change(page, text => text.replace(/(name="build" content=)"[^"]*"/, `$1"${versionName}+${versionCode}"`))
  if (broken) change(page, text => text.replace(/<script [^>]*><\/script>/, ''))
  change(worker, text => `${text}\n// ${versionName}`)

  const listAnew = (old: Listed): Listed => {
    const path = renamed(old.path)
    const content = files.get(path)!
    return { path, size: content.length, sha256: digestOf(content) }
  }
  const listed: { files: Listed[]; rareFiles: Listed[] } = JSON.parse(String(files.get(list)))
  const needed = listed.files.map(listAnew)
  const newList = Buffer.from(JSON.stringify({ files: needed, rareFiles: listed.rareFiles.map(listAnew) }))
  const size = needed.reduce((sum, file) => sum + file.size, 0)
  files.set(list, newList)
  change(manifest, text =>
    JSON.stringify({ ...JSON.parse(text), versionCode, versionName, size, sha256: digestOf(newList) }),
  )
  // The last byte is a line break: with a space in its place, only the checksum is wrong.
  if (damaged) change(page, text => `${text.slice(0, -1)} `)
  return files
}

export function releaseControls(control: FastifyInstance, releases: Releases) {
  control.post('/releases', async (request, reply) => {
    await releases.deploy(expect(releaseChecks, request.body))
    return reply.code(204).send()
  })
  control.delete('/releases', async (_, reply) => {
    releases.withdraw()
    return reply.code(204).send()
  })
}
