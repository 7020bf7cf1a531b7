/*
 * Builds a paged list of cities for each text, in the current language. Only the first page of a
 * typed text is debounced.
 */
import { appLocaleProvider } from '@/core/l10n/localizations'
import { debouncedSearch, queryIsLongEnough } from '@/core/network/search_as_you_type'
import { PagedController } from '@/core/paging/paged_controller'
import { keepTrue } from '@/core/values/upkeep'
import { controllerFamily } from '@/platform/container/container'
import { citiesRepositoryProvider } from '../data/cities_repository'
import type { City } from '../domain/city'
import { cityLimitsProvider } from '../domain/city_limits'

/** The cities for a text that somebody types; without a text, the largest. */
export const citySearchProvider = controllerFamily('citySearch', (ref, text: string) => {
  ref.watch(appLocaleProvider)
  const { searchMin } = ref.watch(cityLimitsProvider)
  const cities = ref.watch(citiesRepositoryProvider)
  const list = new PagedController<City>({
    keyOf: city => String(city.id),
    fetchPage: async cursor => {
      // Neither the empty text nor a further page needs to wait for more keystrokes.
      if (text === '' || cursor !== undefined) return cities.search(text, cursor)
      // Too short a text gets an empty page without a request.
      if (!queryIsLongEnough(text, searchMin)) return { items: [] }
      // The signal lets a search that is no longer wanted be aborted.
      return debouncedSearch(ref, signal => cities.search(text, undefined, signal))
    },
  })
  keepTrue(ref, list)
  return list
})
