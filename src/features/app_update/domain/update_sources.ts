import { configPart, integers } from '@/core/config/config_part'

/** The newest build that is offered through test distribution. */
export interface TestFlightRelease {
  readonly version: string
  readonly build: number
  readonly url: URL
}

export const updateSourcesProvider = configPart('updates', json => ({
  /** The lowest version that still works with the service. */
  minVersion: json.text('minVersion'),
  testFlight: json.object(
    'testFlight',
    (release): TestFlightRelease => ({
      version: release.text('version'),
      ...integers(release, 'build'),
      url: release.url('url'),
    }),
  ),
}))
