import { provider } from './container/container'

/** Puts a file where the phone keeps what was downloaded; its gallery shows the photos among them. */
export type SaveFile = (name: string, content: Blob) => void

export const saveFileProvider = provider<SaveFile>('saveFile', () => (name, content) => {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(content)
  link.download = name
  link.click()
  // The browser has read it when the next task comes.
  setTimeout(() => URL.revokeObjectURL(link.href))
})
