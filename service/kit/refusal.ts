/** An answer that is no success: the status, a code for the app, and the details that the code promises. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    readonly details: Readonly<Record<string, unknown>> = {},
    message = code,
  ) {
    super(message)
  }

  get body() {
    return { code: this.code, message: this.message, ...this.details }
  }
}

/** What is gone, or was never open to whoever looks, is null. */
export function ifThere<T>(look: () => T): T | null {
  try {
    return look()
  } catch (error) {
    if (error instanceof Refusal) return null
    throw error
  }
}
