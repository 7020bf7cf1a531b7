import type { Loaded } from '@/platform/container/container'

/**
 * Whether a value is known, also that there is none, or can't be had. What stands below it waits for that: it would
 * else be pushed down.
 */
export const isSettled = (loaded: Loaded<unknown>) => 'value' in loaded || loaded.error !== undefined
