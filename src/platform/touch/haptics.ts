/** Shakes the phone, except for iPhones, and except from a page that nobody has touched. */
export function vibrate(pattern: number | number[]) {
  if (navigator.userActivation?.hasBeenActive !== false) navigator.vibrate?.(pattern)
}

/** A short click under the finger. */
export const clickUnderFinger = () => vibrate(10)
