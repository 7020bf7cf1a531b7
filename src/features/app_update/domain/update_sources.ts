import { configPart, integers } from '@/core/config/config_part'

export const updateSourcesProvider = configPart('updates', json => ({
  androidManifestUrl: json.url('androidManifestUrl'),
  /** The lowest version that still works with the service. */
  minVersion: json.text('minVersion'),
  testFlight: json.object('testFlight', release => ({
    version: release.text('version'),
    ...integers(release, 'build'),
    url: release.url('url'),
  })),
}))
