import { provider } from '../container/container'
import { type Database, databaseProvider, FileError } from './database'

/** Small secrets, encrypted with a key that nobody can read out. */
export interface SecureStorage {
  read(key: string): Promise<string | undefined>
  write(key: string, text: string): Promise<void>
  delete(key: string): Promise<void>
  /** For files that are kept elsewhere: encrypted in the same way, to be opened under the same name. */
  seal(name: string, content: Blob): Promise<Blob>
  unseal(name: string, sealed: Blob): Promise<Blob>
}

/** The phone does not let us read or write now. What is stored there stays, and may be read later. */
export class SecureStorageUnavailable extends Error {
  override readonly name = 'SecureStorageUnavailable'
}

/** Something is stored, but it can never be decrypted again. */
export class SecretLost extends Error {
  override readonly name = 'SecretLost'
}

export const secureStorageProvider = provider<SecureStorage>(
  'secureStorage',
  ref => new EncryptedStorage(ref.watch(databaseProvider)),
  { keepAlive: true },
)

interface Secret {
  readonly nonce: Uint8Array<ArrayBuffer>
  readonly data: ArrayBuffer
}

const encryptionKey = 'encryption key'
const nonceLength = 12
/** In bytes: what the cipher adds, to tell whether a content was changed. */
const proofLength = 16
/** In bytes: files are encrypted in pieces, for a whole film would take more memory than a phone gives a page. */
const pieceSize = 4 * 2 ** 20
const recordOf = (key: string) => `secret:${key}`

class EncryptedStorage implements SecureStorage {
  constructor(private readonly database: Database) {}

  async read(key: string) {
    // Both at the same time, since every start of the app waits for them.
    const [secret, encryption] = await Promise.all([this.#stored<Secret>(recordOf(key)), this.#key()])
    return secret && new TextDecoder().decode(await decrypt(key, secret, encryption))
  }

  async write(key: string, text: string) {
    const secret = await this.#encrypt(key, new TextEncoder().encode(text))
    await available(
      this.database.change('secrets', secrets => secrets.put(secret, recordOf(key)), { durable: true }),
    )
  }

  seal(name: string, content: Blob) {
    return inPieces(content, pieceSize, async (piece, place) => {
      const { nonce, data } = await this.#encrypt(`${name} ${place}`, await piece.arrayBuffer())
      return new Blob([nonce, data])
    })
  }

  unseal(name: string, sealed: Blob) {
    return inPieces(sealed, nonceLength + pieceSize + proofLength, async (piece, place) => {
      const nonce = new Uint8Array(await piece.slice(0, nonceLength).arrayBuffer())
      const data = await piece.slice(nonceLength).arrayBuffer()
      return new Blob([await decrypt(`${name} ${place}`, { nonce, data }, await this.#key())])
    })
  }

  async delete(key: string) {
    await available(
      this.database.change('secrets', secrets => secrets.delete(recordOf(key)), { durable: true }),
    )
  }

  async #encrypt(key: string, content: BufferSource): Promise<Secret> {
    const nonce = crypto.getRandomValues(new Uint8Array(nonceLength))
    const encryption = (await this.#key()) ?? (await this.#makeKey())
    return { nonce, data: await crypto.subtle.encrypt(cipher(key, nonce), encryption, content) }
  }

  /** The page and the service worker may both be first: one key wins. */
  async #makeKey() {
    const made = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
      'encrypt',
      'decrypt',
    ])
    const putFirst = (secrets: IDBObjectStore) => {
      const known = secrets.getKey(encryptionKey)
      known.onsuccess = () => known.result ?? secrets.put(made, encryptionKey)
      return known
    }
    await available(this.database.change('secrets', putFirst, { durable: true }))
    return (await this.#key())!
  }

  #key() {
    return this.#stored<CryptoKey>(encryptionKey)
  }

  #stored<T>(key: string): Promise<T | undefined> {
    return available(this.database.look('secrets', secrets => secrets.get(key) as IDBRequest<T | undefined>))
  }
}

async function inPieces(
  content: Blob,
  size: number,
  change: (piece: Blob, place: number) => Promise<Blob>,
): Promise<Blob> {
  const pieces: Blob[] = []
  for (let start = 0; start < content.size; start += size)
    pieces.push(await change(content.slice(start, start + size), pieces.length))
  return new Blob(pieces, { type: content.type })
}

/** A secret decrypts only under the name that it was stored under. */
const cipher = (key: string, iv: Uint8Array<ArrayBuffer>): AesGcmParams => ({
  name: 'AES-GCM',
  iv,
  additionalData: new TextEncoder().encode(key),
})

async function decrypt(name: string, { nonce, data }: Secret, encryption: CryptoKey | undefined) {
  if (!encryption) throw new SecretLost('its encryption key is gone')
  try {
    return await crypto.subtle.decrypt(cipher(name, nonce), encryption, data)
  } catch (cause) {
    throw new SecretLost('it does not decrypt', { cause })
  }
}

async function available<T>(work: Promise<T>): Promise<T> {
  try {
    return await work
  } catch (cause) {
    throw cause instanceof FileError ? new SecureStorageUnavailable(cause.message, { cause }) : cause
  }
}
