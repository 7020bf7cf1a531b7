/*
 * Loads the suggested city once it is first needed and keeps it, so opening the picker again finds
 * it there.
 */
import { appLocaleProvider } from '@/core/l10n/localizations'
import { LoadedValue } from '@/core/values/loaded_value'
import { keepTrue } from '@/core/values/upkeep'
import { controllerProvider } from '@/platform/container/container'
import { citiesRepositoryProvider } from '../data/cities_repository'

/** The city in which the phone seems to be. */
export const citySuggestionProvider = controllerProvider(
  'citySuggestion',
  ref => {
    ref.watch(appLocaleProvider)
    const cities = ref.watch(citiesRepositoryProvider)
    const suggestion = new LoadedValue(() => cities.suggestion())
    keepTrue(ref, suggestion)
    // Loading starts here without being awaited; listeners learn the outcome from the state.
    void suggestion.refreshQuietly()
    return suggestion
  },
  { keepAlive: true },
)
