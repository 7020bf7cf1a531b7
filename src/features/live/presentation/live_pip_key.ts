/** By which the small window knows a stream. */
export const liveKeyOf = (streamId: string) => `live:${streamId}`
