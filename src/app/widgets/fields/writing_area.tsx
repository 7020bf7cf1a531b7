import { type ComponentProps, type RefObject, useImperativeHandle, useLayoutEffect, useRef } from 'react'
import { useTakenText } from './take_text'

interface WritingAreaProps extends Omit<ComponentProps<'textarea'>, 'value' | 'onChange' | 'maxLength'> {
  value: string
  onChanged: (text: string) => void
  /** In letters as people count them: an emoji is one. */
  maxLength?: number | undefined
}

/** Lines that somebody writes, without a frame around them. Whoever comes back goes on behind what is there. */
export function WritingArea({ ref, value, onChanged, maxLength, ...area }: WritingAreaProps) {
  const field = useRef<HTMLTextAreaElement>(null)
  useImperativeHandle(ref, () => field.current!, [])
  useLayoutEffect(() => putCaretBehind(field.current!), [])
  const taken = useTakenText(field, { value, onChanged, maxLength })
  useHeight(field, taken.value)
  return <textarea {...area} ref={field} {...taken} />
}

/** Browsers leave the caret before a text that is there from the beginning. On an iPhone, selecting takes the focus. */
function putCaretBehind(field: HTMLTextAreaElement) {
  const { value } = field
  field.value = ''
  field.value = value
}

/** Lets a field grow with its text where the browser does not do that by itself. */
function useHeight(field: RefObject<HTMLTextAreaElement | null>, text: string) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: each text has its own height.
  useLayoutEffect(() => {
    if (CSS.supports('field-sizing', 'content')) return
    const current = field.current!
    current.style.height = '0'
    const borders = current.offsetHeight - current.clientHeight
    current.style.height = `${current.scrollHeight + borders}px`
  }, [field, text])
}
