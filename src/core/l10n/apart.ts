/** Hebrew, Arabic, and the scripts between them. */
const fromTheRight = /[\u0590-\u08ff]/

/**
 * Words of a member within a sentence of the app, also where no style reaches them, as in the phone's notifications: what
 * is read from the right would else turn the sentence around, or have its question mark on the wrong side.
 */
export const apart = (words: string) => (fromTheRight.test(words) ? `\u2068${words}\u2069` : words)
