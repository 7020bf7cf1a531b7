import { provider } from '../container/container'
import { shareSheetProvider } from './share'

/** Puts a file where the phone keeps what was downloaded; most galleries show the photos among them. */
export type SaveFile = (name: string, content: Blob) => void

export const saveFileProvider = provider<SaveFile>('saveFile', () => (name, content) => {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(content)
  link.download = name
  link.click()
  // By the next task, the browser has read the file.
  setTimeout(() => URL.revokeObjectURL(link.href))
})

/** Puts a photo among those of the phone. Answers false when that was left to the member, who sees what becomes of it. */
export type SavePhoto = (name: string, content: Blob) => Promise<boolean>

export const savePhotoFileProvider = provider<SavePhoto>('savePhotoFile', ref => {
  const saveFile = ref.watch(saveFileProvider)
  const sheet = ref.watch(shareSheetProvider)
  return async (name, content) => {
    const file = new File([content], name, { type: content.type })
    // An iPhone keeps downloads apart from photos, and leads there by its share sheet only. No other phone has this field.
    if ('standalone' in navigator && sheet.takes(file))
      try {
        await sheet.open({ file })
        return false
      } catch (error) {
        // Browsers share only shortly after a touch, and the photo took longer: it is saved instead.
        if (!(error instanceof DOMException && error.name === 'NotAllowedError')) throw error
      }
    saveFile(name, content)
    return true
  }
})
