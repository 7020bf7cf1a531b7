/*
 * Gives components the current localizations and renders them again when the language changes or a
 * new hour begins.
 */
import { useWatch } from '@/platform/container/react'
import { type AppLocalizations, shownLocalizationsProvider } from './localizations'
import type { Texts } from './texts'

export function useLocalizations(): AppLocalizations {
  return useWatch(shownLocalizationsProvider)
}

export function useTexts<T>(texts: Texts<T>): T {
  return useLocalizations().of(texts)
}
