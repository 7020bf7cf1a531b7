/** How long nothing may be heard of an answer, in milliseconds. */
export const patience = 20_000
