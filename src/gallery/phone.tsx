import { type ReactNode, useState } from 'react'
import { BrokenPage } from '@/app/frame/broken_page'
import { Navigator, type NavigatorOptions } from '@/platform/navigation/navigator'
import { Stack } from '@/platform/navigation/stack'

/** A stack of its own around a view that is part of a screen, or opens something over it. */
export function Phone({ children, height = 640 }: { children: ReactNode; height?: number }) {
  const [nav] = useState(() => {
    const screen = { path: '/', build: () => children }
    const options: NavigatorOptions = {
      routes: [screen],
      notFound: () => null,
      broken: (error, retry) => <BrokenPage error={error} retry={retry} />,
      redirect: () => undefined,
    }
    return new Navigator(options, { listen() {}, arm() {}, save() {}, dispose() {} })
  })
  return (
    <div style={{ position: 'relative', height }}>
      <Stack nav={nav} />
    </div>
  )
}
