/** Within a tap only. */
export const copyText = (text: string): Promise<void> => navigator.clipboard.writeText(text)
