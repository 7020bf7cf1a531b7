/*
 * Follows a photo through `savePhotoFileProvider` with a share sheet and a download that only note
 * that they were used, in the order in which they were.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { createScope, override } from '../container/container'
import { saveFileProvider, savePhotoFileProvider } from './saved_files'
import { shareSheetProvider } from './share'

afterEach(() => void vi.unstubAllGlobals())

// The mere presence of `standalone` makes an iPhone here. Only a `NotAllowedError` from the sheet
// leads on to the download.
test.each<[string, phone: object, opens: () => Promise<void>, goes: string]>([
  ['most phones', {}, async () => {}, 'saved'],
  ['an iPhone', { standalone: true }, async () => {}, 'share sheet'],
  [
    'an iPhone that was touched too long ago',
    { standalone: true },
    () => Promise.reject(new DOMException('', 'NotAllowedError')),
    'share sheet, saved',
  ],
])('a photo finds its way to the photos of %s', async (_, phone, opens, goes) => {
  vi.stubGlobal('navigator', phone)
  const went: string[] = []
  const sheet = {
    takes: () => true,
    open() {
      went.push('share sheet')
      return opens()
    },
    copy: async () => {},
  }
  const save = createScope({
    overrides: [
      override(shareSheetProvider, () => sheet),
      override(saveFileProvider, () => () => void went.push('saved')),
    ],
  }).read(savePhotoFileProvider)
  // True means the photo was downloaded, also after the sheet had refused; false leaves it to the
  // member.
  expect(await save('photo.webp', new Blob())).toBe(went.includes('saved'))
  expect(went.join(', ')).toBe(goes)
})
