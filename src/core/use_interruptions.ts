import { useEffect, useState } from 'react'
import { Interruptions } from './interruptions'

/** For what others make a view say or ask. */
export function useInterruptions() {
  const [interruptions] = useState(() => new Interruptions())
  useEffect(() => () => interruptions.dispose(), [interruptions])
  return interruptions
}
