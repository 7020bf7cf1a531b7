/** Runs once at a time: whoever asks while it runs waits for the same run. */
export function shared<T>(run: () => Promise<T>): () => Promise<T> {
  let running: Promise<T> | undefined
  return () =>
    (running ??= run().finally(() => {
      running = undefined
    }))
}

/** Runs once for everybody who asks. What has failed is tried again when somebody asks again. */
export function once<T>(run: () => Promise<T>): () => Promise<T> {
  let done: Promise<T> | undefined
  return () =>
    (done ??= run().catch(error => {
      done = undefined
      throw error
    }))
}
