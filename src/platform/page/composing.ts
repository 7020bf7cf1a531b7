/**
 * Whether a key still belongs to a word that is being composed. Safari tells of the one that chooses the word, or gives it
 * up, when that is done already: only the key's code still says so.
 */
export const isComposing = (event: KeyboardEvent) => event.isComposing || event.keyCode === 229
