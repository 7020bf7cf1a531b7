const prefix = 'tavo/'

/** Few words under a path, kept within the call. Workers have no such place, and some browsers give none. */
export const notes = {
  read(path: string): string | undefined {
    return withStorage(storage => storage.getItem(prefix + path)) ?? undefined
  },

  write(path: string, words: string | undefined) {
    withStorage(storage =>
      words === undefined ? storage.removeItem(prefix + path) : storage.setItem(prefix + path, words),
    )
  },

  /** Everything below the directory, as seen from there. */
  below(directory: string): string[] {
    const start = `${prefix}${directory}/`
    const names = withStorage(storage => Object.keys(storage)) ?? []
    return names.filter(name => name.startsWith(start)).map(name => name.slice(start.length))
  },
}

function withStorage<T>(work: (storage: Storage) => T): T | undefined {
  try {
    return globalThis.localStorage && work(globalThis.localStorage)
  } catch {
    // The storage is full, and keeps what it had, or the browser refuses it to this page.
    return undefined
  }
}
