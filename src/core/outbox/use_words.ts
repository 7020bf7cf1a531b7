import { useEffect } from 'react'
import type { ControllerProvider } from '@/platform/container/container'
import { useOperations, useWatch } from '@/platform/container/react'
import type { HalfWritten, Words } from './half_written'

/** What is half written in one place, for the page with its field. */
export function useWords(place: ControllerProvider<HalfWritten>): [Words, HalfWritten] {
  const words = useOperations(place)
  useEffect(() => words.leave, [words])
  return [useWatch(place), words]
}
