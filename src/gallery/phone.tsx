import { type ReactNode, useState } from 'react'
import { Navigator } from '@/platform/navigation/navigator'
import { Stack } from '@/platform/navigation/stack'

/** A stack of its own around a view that is part of a screen, or opens something over it. */
export function Phone({ children, height = 640 }: { children: ReactNode; height?: number }) {
  const [nav] = useState(() => {
    const screen = { path: '/', build: () => children }
    const options = { routes: [screen], notFound: () => null, redirect: () => undefined }
    return new Navigator(options, { listen() {}, arm() {}, save() {}, dispose() {} })
  })
  return (
    <div style={{ position: 'relative', height }}>
      <Stack nav={nav} />
    </div>
  )
}
