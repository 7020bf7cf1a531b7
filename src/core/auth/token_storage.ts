import { provider } from '@/platform/container/container'
import { filesProvider } from '@/platform/files/files'
import { SecretLost, type SecureStorage, secureStorageProvider } from '@/platform/files/secure_storage'
import { exclusively } from '@/platform/page/locks'
import { after } from '@/platform/time/timers'
import { reporter } from '../errors/reporter'
import { accountsWithFolder } from '../storage/account_folders'
import { type AccountLabel, type AuthTokens, isLoginOf, type Login, type SavedAccount } from './login'
import { type Logins, readRecord, writeRecord } from './login_record'

const recordKey = 'auth.tokens'
const damagedRecordKey = 'auth.tokens.damaged'
/** In milliseconds: the rest before a phone that had no room is asked again. */
const pause = 30_000

/**
 * Proof that work still runs in the session that it was started in. What comes when the lease is no longer current is
 * dropped. One taken before a sign-out is never current again, also when the same member comes back.
 */
export interface SessionLease {
  readonly isCurrent: boolean
}

/**
 * The logins of this phone, in its protected storage. One operation runs at a time, also when another window
 * works on the same record, and memory follows only what was really stored. Renewed tokens alone are good at once.
 */
export class TokenStorage {
  #generation = {}
  #logins?: Logins
  /** The stored text that `#logins` was read from. */
  #record?: string | undefined
  #stopWaiting = () => {}

  constructor(
    private readonly storage: SecureStorage,
    /** The accounts that have left something on this phone. */
    private readonly accountsWithData: () => Promise<string[]>,
  ) {}

  /** Another object as soon as another login is active; refreshed tokens keep it. */
  get generation(): object {
    return this.#generation
  }

  get savedAccountIds(): ReadonlySet<string> {
    return new Set(this.#logins?.saved.map(login => login.userId))
  }

  /** Whose data must stay when nobody is signed in. Undefined before the logins could be read. */
  get remainingIds(): ReadonlySet<string> | undefined {
    return this.#logins && new Set([...this.savedAccountIds, ...this.#logins.lost])
  }

  async readActive(): Promise<Login | undefined> {
    return this.#logins ? this.#logins.active : this.rereadActive()
  }

  /** Looks at the stored record itself, which another window may have changed. */
  rereadActive(): Promise<Login | undefined> {
    return this.#inTurn(async ({ active }) => active)
  }

  /** The login of any account of this phone, whoever uses it now. */
  async readLogin(userId: string): Promise<Login | undefined> {
    return this.#logins ? ofAccount(this.#logins, userId) : this.rereadLogin(userId)
  }

  rereadLogin(userId: string): Promise<Login | undefined> {
    return this.#inTurn(async logins => ofAccount(logins, userId))
  }

  /** The accounts kept on this phone, without the active one. */
  readSavedAccounts(): Promise<SavedAccount[]> {
    return this.#inTurn(async ({ saved }) => saved.map(({ tokens: _, ...account }) => account))
  }

  /** Makes a new login the active one. False: the session that it was asked for in is over, and nothing was stored. */
  storeLogin(login: Login, lease: SessionLease): Promise<boolean> {
    return this.#inTurn(async ({ saved }) => {
      if (!lease.isCurrent) return false
      await this.#activate({ active: login, saved: without(saved, login.userId) })
      return true
    })
  }

  /**
   * Puts the active login aside and makes a saved one active, or none. False when there is nothing to change,
   * or the session is over.
   */
  switchLogin(
    userId: string | undefined,
    label: AccountLabel | undefined,
    lease: SessionLease,
  ): Promise<boolean> {
    return this.#inTurn(async ({ active, saved }) => {
      const next = saved.find(login => login.userId === userId)
      if (!lease.isCurrent || userId === active?.userId || (userId !== undefined && !next)) return false
      const rest = next ? without(saved, next.userId) : saved
      await this.#activate({
        ...(next && { active: next }),
        saved: active ? [...rest, label ? { ...active, label } : active] : rest,
      })
      return true
    })
  }

  /** Removes the active login and gives its tokens. */
  takeTokens(lease: SessionLease): Promise<AuthTokens | undefined> {
    return this.#inTurn(async ({ active, saved }) => {
      if (!active || !lease.isCurrent) return undefined
      await this.#write({ saved })
      return active.tokens
    })
  }

  /**
   * Stores new tokens, also for a login that was put aside meanwhile: its spent token would never be good again. On a full
   * phone they are in memory alone until there is room. False when nobody keeps this login any more.
   */
  replaceTokens(spent: AuthTokens, tokens: AuthTokens): Promise<boolean> {
    return this.#inTurn(async ({ active, saved }) => {
      const renew = (login: Login) => (isLoginOf(spent, login) ? { ...login, tokens } : login)
      if (![active, ...saved].some(login => isLoginOf(spent, login))) return false
      const renewed = { ...(active && { active: renew(active) }), saved: saved.map(renew) }
      await this.#write(renewed).catch(error => {
        reporter.reportError(error, 'renewed tokens not stored yet')
        this.#remember({ ...renewed, lost: this.#logins?.lost ?? [] }, this.#record)
        this.#storeLater()
      })
      return true
    })
  }

  #storeLater() {
    this.#stopWaiting()
    this.#stopWaiting = after(pause, () => {
      this.#inTurn(logins => this.#write(logins)).catch(() => this.#storeLater())
    })
  }

  clearIfActive(tokens: AuthTokens): Promise<boolean> {
    return this.#inTurn(async ({ active, saved }) => {
      if (!isLoginOf(tokens, active)) return false
      await this.#write({ saved })
      return true
    })
  }

  #inTurn<T>(run: (logins: Logins) => Promise<T>): Promise<T> {
    return exclusively(recordKey, async () => run(await this.#read()))
  }

  async #read(): Promise<Logins> {
    let loss: SecretLost | undefined
    const record = await this.storage.read(recordKey).catch((error): undefined => {
      if (!(error instanceof SecretLost)) throw error
      loss = error
    })
    if (this.#logins && record === this.#record) return this.#logins

    const { logins: readable, damage = loss } = readRecord(record)
    const logins = damage
      ? withoutFound({ ...readable, lost: [...readable.lost, ...(await this.accountsWithData())] })
      : readable
    // The next login replaces the record; a later version may be able to repair it.
    if (damage && record !== undefined) await this.storage.write(damagedRecordKey, record)
    if (damage) reporter.reportError(damage, 'discarded an invalid stored login')
    if (this.#logins && this.#logins.active?.userId !== logins.active?.userId) this.#generation = {}
    this.#remember(logins, record)
    return logins
  }

  async #activate(logins: FoundLogins) {
    await this.#write(logins)
    this.#generation = {}
  }

  async #write(found: FoundLogins) {
    const logins = withoutFound({ ...found, lost: this.#logins?.lost ?? [] })
    const record = writeRecord(logins)
    if (record === undefined) await this.storage.delete(recordKey)
    else await this.storage.write(recordKey, record)
    this.#stopWaiting()
    this.#remember(logins, record)
  }

  #remember(logins: Logins, record: string | undefined) {
    this.#logins = logins
    this.#record = record
  }
}

export const tokenStorageProvider = provider(
  'tokenStorage',
  ref => {
    const files = ref.watch(filesProvider)
    return new TokenStorage(ref.watch(secureStorageProvider), () => accountsWithFolder(files))
  },
  { keepAlive: true },
)

type FoundLogins = Omit<Logins, 'lost'>

/** An account that is signed in again is not lost any more. */
const withoutFound = ({ lost, ...found }: Logins): Logins => {
  const ids = [found.active, ...found.saved].map(login => login?.userId)
  return { ...found, lost: [...new Set(lost)].filter(userId => !ids.includes(userId)) }
}

const ofAccount = ({ active, saved }: FoundLogins, userId: string) =>
  [active, ...saved].find(login => login?.userId === userId)

const without = (logins: readonly Login[], userId: string) => logins.filter(login => login.userId !== userId)
