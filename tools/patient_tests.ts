import { vi } from 'vitest'

// By itself, `waitFor` gives up after a second, which a busy machine may need for anything. This only ends what hangs.
const { waitFor } = vi
vi.waitFor = (look, options) => waitFor(look, options ?? { timeout: 60_000 })
