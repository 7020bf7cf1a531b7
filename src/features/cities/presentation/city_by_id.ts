/*
 * Gives the city with an id, one kept entry for each id.
 */
import { appLocaleProvider } from '@/core/l10n/localizations'
import { readOnce } from '@/core/values/read_once'
import { controllerFamily } from '@/platform/container/container'
import { citiesRepositoryProvider } from '../data/cities_repository'

export const cityByIdProvider = controllerFamily(
  'cityById',
  (ref, id: number) => {
    // The value goes unused; watching it ties the entry to the language.
    ref.watch(appLocaleProvider)
    const cities = ref.watch(citiesRepositoryProvider)
    return readOnce(ref, () => cities.byId(id))
  },
  { keepAlive: true },
)
