import { type RefObject, useLayoutEffect } from 'react'

/** Lets a field grow with its text where the browser does not do that by itself. */
export function useFieldHeight(field: RefObject<HTMLTextAreaElement | null>, text: string) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: each text has its own height.
  useLayoutEffect(() => {
    const { current } = field
    if (!current || CSS.supports('field-sizing', 'content')) return
    current.style.height = '0'
    current.style.height = `${current.scrollHeight}px`
  }, [field, text])
}
