/** Browsers allow this only while they handle a tap. */
export const copyText = (text: string): Promise<void> => navigator.clipboard.writeText(text)
