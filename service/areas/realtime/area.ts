/*
 * Hooks the live lines into the service: controls, upgrades at /ws, and closing.
 */
import type { MakeArea } from '../../area'
import { realtimeControls } from './realtime'

const area: MakeArea = ({ realtime }) => ({
  controls: control => realtimeControls(control, realtime),
  upgrades: { '/ws': realtime.upgrade },
  close: () => realtime.close(),
})
export default area
