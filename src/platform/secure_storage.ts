import { provider } from './container/container'
import { type Database, databaseProvider, FileError } from './files/database'

/** Small secrets, encrypted with a key that nobody can read out. */
export interface SecureStorage {
  read(key: string): Promise<string | undefined>
  write(key: string, text: string): Promise<void>
  delete(key: string): Promise<void>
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
const recordOf = (key: string) => `secret:${key}`

class EncryptedStorage implements SecureStorage {
  constructor(private readonly database: Database) {}

  async read(key: string) {
    const secret = await this.#stored<Secret>(recordOf(key))
    if (!secret) return undefined
    const encryption = await this.#stored<CryptoKey>(encryptionKey)
    if (!encryption) throw new SecretLost('its encryption key is gone')
    try {
      const text = await crypto.subtle.decrypt(cipher(key, secret.nonce), encryption, secret.data)
      return new TextDecoder().decode(text)
    } catch (cause) {
      throw new SecretLost('it does not decrypt', { cause })
    }
  }

  async write(key: string, text: string) {
    const nonce = crypto.getRandomValues(new Uint8Array(12))
    const encryption = (await this.#stored<CryptoKey>(encryptionKey)) ?? (await this.#makeKey())
    const data = await crypto.subtle.encrypt(cipher(key, nonce), encryption, new TextEncoder().encode(text))
    await available(
      this.database.change('secrets', secrets => secrets.put({ nonce, data }, recordOf(key)), {
        durable: true,
      }),
    )
  }

  async delete(key: string) {
    await available(
      this.database.change('secrets', secrets => secrets.delete(recordOf(key)), { durable: true }),
    )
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
    return (await this.#stored<CryptoKey>(encryptionKey))!
  }

  #stored<T>(key: string): Promise<T | undefined> {
    return available(this.database.look('secrets', secrets => secrets.get(key) as IDBRequest<T | undefined>))
  }
}

/** A secret decrypts only under the name that it was stored under. */
const cipher = (key: string, iv: Uint8Array<ArrayBuffer>): AesGcmParams => ({
  name: 'AES-GCM',
  iv,
  additionalData: new TextEncoder().encode(key),
})

async function available<T>(work: Promise<T>): Promise<T> {
  try {
    return await work
  } catch (cause) {
    throw cause instanceof FileError ? new SecureStorageUnavailable(cause.message, { cause }) : cause
  }
}
