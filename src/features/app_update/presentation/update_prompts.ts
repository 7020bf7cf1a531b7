import { Controller, controllerProvider, provider } from '@/platform/container/container'
import { type AppUpdate, isNewerBuild } from '../domain/app_update'
import { appUpdateProvider } from './app_update_provider'
import { oldInstallProvider } from './old_install'

/** The prompts that the member has put off. A new start, or another release, brings them back. */
class DismissedPrompts extends Controller<ReadonlySet<string>> {
  readonly dismiss = (key: string) => {
    this.state = new Set(this.state).add(key)
  }

  /** Shows all prompts again, for a member who asks for updates. */
  readonly bringBack = () => {
    this.state = new Set()
  }
}

export const dismissedPromptsProvider = controllerProvider(
  'dismissedPrompts',
  () => new DismissedPrompts(new Set()),
  { keepAlive: true },
)

export interface UpdatePrompt {
  readonly key: string
  /** Absent for the prompt about the former app. */
  readonly update?: AppUpdate
}

const oldInstall: UpdatePrompt = { key: 'old installation' }

/** The prompts that stand below the tab bar. */
export const updatePromptsProvider = provider('updatePrompts', ref => {
  const { value: update } = ref.watch(appUpdateProvider)
  const hasOldInstall = ref.watch(oldInstallProvider, ({ value }) => value === true)
  const dismissed = ref.watch(dismissedPromptsProvider)
  const prompts: UpdatePrompt[] = []
  if (update?.phase === 'testFlightAvailable')
    prompts.push({ key: `TestFlight ${update.release.version}+${update.release.build}`, update })
  if (hasOldInstall) prompts.push(oldInstall)
  if (isNewerBuild(update)) prompts.push({ key: `release ${update.release.versionCode}`, update })
  return prompts.filter(({ key }) => !dismissed.has(key))
})
