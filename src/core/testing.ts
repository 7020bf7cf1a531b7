import { vi } from 'vitest'
import { createScope, type Override, override } from '@/platform/container/container'
import { filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { type SecureStorage, secureStorageProvider } from '@/platform/files/secure_storage'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { DrivenLifecycle, lifecycleProvider } from '@/platform/page/lifecycle'
import { ActiveWindow, activeWindowProvider, type WindowState } from '@/platform/page/windows'
import { sessionProvider } from './auth/session'
import { appConfigProvider } from './config/app_config'

class DrivenWindow extends ActiveWindow {
  become(state: WindowState) {
    this.state = state
  }
}

/** The app as it starts on a phone with these secrets and nothing else: no files, no network. */
export function startPhone(secrets: SecureStorage, ...overrides: Override[]) {
  const lifecycle = new DrivenLifecycle()
  const window = new DrivenWindow(undefined, lifecycle)
  const scope = createScope({
    overrides: [
      override(secureStorageProvider, () => secrets),
      override(filesProvider, memoryFiles),
      override(lifecycleProvider, () => lifecycle),
      override(activeWindowProvider, () => window),
      override(appConfigProvider, () => ({ apiBase: 'https://tavo.test' })),
      override(fetchProvider, () => () => Promise.reject(new TypeError('no network'))),
      ...overrides,
    ],
  })
  return { scope, lifecycle, window, session: scope.read(sessionProvider.controller) }
}

/** Lets faked time pass until this has ended. A busy machine may come to the next timer late. */
export async function afterAllTime<T>(work: Promise<T>): Promise<T> {
  let isOver = false
  const end = () => {
    isOver = true
  }
  work.then(end, end)
  while (!isOver) await vi.runAllTimersAsync()
  return work
}
