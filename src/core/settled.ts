import type { Loaded } from '@/platform/container/container'

/** Whether a value is known, or can't be had. What stands below it waits for that: it would else be pushed down. */
export const isSettled = ({ value, error }: Loaded<unknown>) => value !== undefined || error !== undefined
