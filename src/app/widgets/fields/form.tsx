import { type FormEvent, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import styles from './form.module.css'

interface FormProps {
  /** For a button outside of the form that sends it. */
  id?: string
  /** The first field takes the focus, so that the keyboard comes with the page. */
  takesFocus?: boolean
  /** Sends the form. A promise that it returns settles when the result is known. */
  onSubmit: () => unknown
  children: ReactNode
}

/** Fields in a column that scrolls. Whoever sends it in vain is led to the first problem. */
export function Form({ id, takesFocus = false, onSubmit, children }: FormProps) {
  const element = useRef<HTMLFormElement>(null)
  useLayoutEffect(() => {
    // Scrolling to the field would pull the page in before it has slid in.
    if (takesFocus) element.current!.querySelector('input')!.focus({ preventScroll: true })
  }, [takesFocus])
  const [attempts, setAttempts] = useState(0)
  useEffect(() => {
    if (attempts > 0)
      element.current!.querySelector<HTMLElement>('[aria-invalid], [data-problem] button')?.focus()
  }, [attempts])
  const send = async (event: FormEvent) => {
    event.preventDefault()
    await onSubmit()
    setAttempts(count => count + 1)
  }
  return (
    <form ref={element} id={id} className={styles.form} noValidate onSubmit={send}>
      {children}
    </form>
  )
}
