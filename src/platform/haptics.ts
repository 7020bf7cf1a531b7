/** A short click under the finger. iPhones have none for web applications. */
export const clickUnderFinger = () => navigator.vibrate?.(10)
