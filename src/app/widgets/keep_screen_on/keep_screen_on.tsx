import { useWatch } from '@/platform/container/react'
import { screenWakeProvider } from '@/platform/screen/screen_wake'

/** Part of a screen that is watched without being touched. It draws nothing. */
export function KeepScreenOn() {
  useWatch(screenWakeProvider)
  return null
}
