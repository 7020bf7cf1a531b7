import { provider } from '../container/container'

export interface Shared {
  readonly file?: File
  readonly text?: string
}

export interface ShareSheet {
  /** Whether the phone has a share sheet, and whether that takes such a file. */
  takes(file?: File): boolean
  /** Only right after a touch. Who closes the sheet has changed their mind: that is no failure. */
  open(shared: Shared): Promise<void>
  copy(text: string): Promise<void>
}

export const shareSheetProvider = provider<ShareSheet>('shareSheet', () => ({
  takes: file => ('share' in navigator && (!file || navigator.canShare?.({ files: [file] }))) ?? false,
  async open({ file, text }) {
    try {
      await navigator.share({ ...(file && { files: [file] }), ...(text !== undefined && { text }) })
    } catch (error) {
      if (!(error instanceof DOMException && error.name === 'AbortError')) throw error
    }
  },
  copy: text => navigator.clipboard.writeText(text),
}))
