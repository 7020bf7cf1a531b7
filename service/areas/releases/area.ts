/*
 * Hooks up the controls that deploy and withdraw a release.
 */
import type { MakeArea } from '../../area'
import { Releases, releaseControls } from './releases'

const area: MakeArea = world => ({
  controls: control => releaseControls(control, world.part(Releases)),
})
export default area
