import { FormatError } from '@/core/json'
import { download } from '@/core/network/download'
import type { LocalStore } from '@/core/storage/local_store'
import { sha256 } from '@/platform/files/sha256'
import type { Fetch } from '@/platform/http/fetch_transport'
import type { GiftAsset, GiftDefinition } from '../domain/gift'

const prefix = 'gift-'

/** The files of gifts on this phone. They are named by their content, so a new signature asks for nothing again. */
export class GiftFiles {
  readonly #arriving = new Map<string, Promise<Blob>>()

  constructor(
    private readonly store: LocalStore,
    private readonly load: Fetch,
  ) {}

  /** The file, from the phone if it is there, and whole in any case. */
  get(asset: GiftAsset): Promise<Blob> {
    const name = prefix + asset.sha256
    let file = this.#arriving.get(name)
    if (!file) {
      file = this.#fetch(name, asset).finally(() => this.#arriving.delete(name))
      this.#arriving.set(name, file)
    }
    return file
  }

  /** Makes room: what no gift uses any more goes. */
  async keepOnly(gifts: readonly GiftDefinition[]) {
    const used = new Set(
      gifts.flatMap(({ cover, animation, audio }) => [cover, animation, audio]).map(each => each.sha256),
    )
    for (const name of await this.store.keptFiles(prefix))
      if (!used.has(name.slice(prefix.length))) await this.store.deleteKeptFile(name)
  }

  async #fetch(name: string, asset: GiftAsset): Promise<Blob> {
    const kept = await this.store.keptFile(name).catch(() => undefined)
    const file = kept ?? (await download(this.load, asset.url))
    const isWhole = file.size === asset.size && (await sha256(await file.arrayBuffer())) === asset.sha256
    if (!isWhole) {
      if (kept) await this.store.deleteKeptFile(name)
      throw new FormatError('Gift asset checksum mismatch')
    }
    // On a full phone the gift plays, too, but is loaded again the next time.
    if (!kept) await this.store.keepFile(name, file).catch(() => {})
    return file
  }
}
