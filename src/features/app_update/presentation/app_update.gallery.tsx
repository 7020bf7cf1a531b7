/*
 * Lays out the update banners and the screen of a required update in fixed states, with no
 * controller behind them. Each entry names a state, and the helpers add the release, whether it is
 * required, and the frame. The actions do nothing, so a picture stays in its phase whatever is
 * pressed.
 */
import type { ReactNode } from 'react'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import type { AppUpdate, NewerBuild } from '../domain/app_update'
import { RequiredUpdateView } from './required_update'
import { OldInstallBanner, TestFlightBanner, UpdateBanner } from './update_banners'

const actions = {
  checkForUpdate: async () => false,
  download: async () => {},
  install: async () => {},
  restartDownload: async () => {},
}
const release = {
  versionCode: 334,
  versionName: '0.7.334',
  url: 'https://tavo.test/release_files.json',
  size: 1_400_000,
  sha256: '',
}
const testFlight = { version: '0.7.334', build: 334, url: new URL('https://tavo.test/t') }

/**
 * Without a value the key is left out, as in the state with which the controller begins.
 */
const required = (value?: AppUpdate, busy = false) => (
  <div style={{ height: 640 }}>
    <RequiredUpdateView update={{ ...(value && { value }), busy }} actions={actions} />
  </div>
)
/**
 * Split in two so that `progress` and `pause` go with 'downloading' alone. An `Omit` over the
 * whole union would keep just the keys that its members share, and lose both.
 */
type State =
  | Omit<Extract<NewerBuild, { phase: 'downloading' }>, 'release' | 'required'>
  | { phase: Exclude<NewerBuild['phase'], 'downloading'> }
const newer = (state: State) => required({ release, required: true, ...state })

const banner = (children: ReactNode) => (
  <Phone height={120}>
    <div style={{ marginTop: 'auto' }}>{children}</div>
  </Phone>
)
const nothing = () => {}
/**
 * Banners stand for releases that the member may put off, hence `required: false` and `later`; the
 * same phases of a required release go through `newer`.
 */
const prompt = (state: State) =>
  banner(<UpdateBanner update={{ release, required: false, ...state }} actions={actions} later={nothing} />)

export default {
  'banner: available': prompt({ phase: 'available' }),
  'banner: downloading': prompt({ phase: 'downloading', progress: 0.42 }),
  'banner: waiting': prompt({ phase: 'downloading', progress: 0.42, pause: 'retry' }),
  'banner: ready': prompt({ phase: 'ready' }),
  'banner: no room': prompt({ phase: 'needsPermission' }),
  'banner: failed': prompt({ phase: 'failed' }),
  'banner: TestFlight': banner(<TestFlightBanner open={nothing} later={nothing} />),
  'banner: old installation': banner(<OldInstallBanner later={nothing} />),

  'refused, looking': required(),
  'nothing newer yet': required({ phase: 'awaitingRelease' }),
  'nothing newer yet, looking again': required({ phase: 'awaitingRelease' }, true),
  'no answer': required({ phase: 'checkFailed' }),
  available: newer({ phase: 'available' }),
  downloading: newer({ phase: 'downloading', progress: 0.42 }),
  'download waits': newer({ phase: 'downloading', progress: 0.42, pause: 'network' }),
  ready: newer({ phase: 'ready' }),
  'no room': newer({ phase: 'needsPermission' }),
  installing: newer({ phase: 'installing' }),
  failed: newer({ phase: 'failed' }),
  'by TestFlight': required({ phase: 'testFlightRequired', release: testFlight, available: true }),
  'not yet in TestFlight': required({ phase: 'testFlightRequired', release: testFlight, available: false }),
} satisfies Gallery
