/*
 * Connects the world's one config to the public route and to the controls.
 */
import type { MakeArea } from '../../area'
import { appConfigControls, appConfigRoutes } from './app_config'

const area: MakeArea = ({ config }) => ({
  routes: v1 => appConfigRoutes(v1, config),
  controls: control => appConfigControls(control, config),
})
export default area
