import type { Files } from '@/platform/files/files'

/** The accounts that have left something on this phone: each has a folder of its own, beside that of the device. */
export async function accountsWithFolder(files: Files): Promise<string[]> {
  return (await files.directories('local')).filter(name => name !== 'device')
}
