import type { MakeArea } from '../../area'
import { realtimeControls } from './realtime'

const area: MakeArea = ({ realtime }) => ({ controls: control => realtimeControls(control, realtime) })
export default area
