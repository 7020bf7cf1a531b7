import { type ReactNode, useLayoutEffect, useRef } from 'react'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { usePage } from '@/platform/navigation/use_page'
import styles from './login_form.module.css'

interface LoginFormProps {
  title: ReactNode
  explanation?: string
  onSubmit: () => void
  children: ReactNode
}

/** One step on the way into the app. Its first field has the keyboard. */
export function LoginForm({ title, explanation, onSubmit, children }: LoginFormProps) {
  const { page } = usePage()
  const form = useRef<HTMLFormElement>(null)
  // Scrolling to it would pull the page in before it has slid in.
  useLayoutEffect(() => form.current!.querySelector('input')?.focus({ preventScroll: true }), [])
  return (
    <>
      <TopBar />
      <form
        ref={form}
        className={styles.form}
        noValidate
        onSubmit={event => {
          event.preventDefault()
          onSubmit()
        }}
      >
        <h1 id={page.titleId}>{title}</h1>
        {explanation && <p>{explanation}</p>}
        {children}
      </form>
    </>
  )
}
