import type { MakeArea } from '../../area'
import { Releases, releaseControls, releaseFiles } from './releases'

const area: MakeArea = world => {
  const releases = world.part(Releases)
  return {
    controls: control => releaseControls(control, releases),
    outside: app => releaseFiles(app, releases),
  }
}
export default area
