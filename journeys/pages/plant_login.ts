// Runs in a page of the app's address. It uses the app's own storage code, so no journey knows how logins are stored.
import { type AuthTokens, loginOf } from '@/core/auth/login'
import { tokenStorageProvider } from '@/core/auth/token_storage'
import { createScope } from '@/platform/container/container'

declare global {
  interface Window {
    plantLogin(tokens: AuthTokens): Promise<unknown>
  }
}

window.plantLogin = tokens =>
  createScope().read(tokenStorageProvider).storeLogin(loginOf(tokens), { isCurrent: true })
