// Rows of sizes that nobody knows before, opened at any place and changed at any moment: for the checks of what stays
// under the eye, in each engine.
import '@/app/theme/theme.css'
import { useState } from 'react'
import { createRoot } from 'react-dom/client'
import type { ListStart } from '@/app/widgets/paged/held_place'
import { Rows } from '@/app/widgets/paged/rows'

interface List {
  readonly start: ListStart
  readonly columns?: number
  /** The numbers of its first row and of the one behind its last. */
  readonly from: number
  readonly to: number
  /** In pixels: how high the scroller is. The keyboard takes the rest. */
  readonly height?: number
}

const heightOf = (n: number) => 60 + ((Math.abs(n) * 97) % 300)

const row = (n: number) => (
  <button type="button" style={{ display: 'block', width: '100%', height: heightOf(n) }}>
    Row {n}
  </button>
)
const piece = (n: number) => (
  <button type="button" style={{ display: 'block', width: '100%', aspectRatio: 1 }}>
    Row {n}
  </button>
)

function Opened() {
  const [{ start, columns = 1, from, to, height = 800 }, show] = useState<List>({
    start: 'top',
    from: 0,
    to: 0,
  })
  const [count, setCount] = useState(0)
  window.rows = {
    open(list) {
      setCount(count + 1)
      show(list)
    },
    change: list => show(old => ({ ...old, ...list })),
  }
  const items = Array.from({ length: to - from }, (_, i) => from + i)
  return (
    <div className="list" style={{ position: 'relative', height, overflow: 'hidden auto' }}>
      <Rows
        key={count}
        items={items}
        keyOf={String}
        row={columns > 1 ? piece : row}
        start={start}
        columns={columns}
      />
    </div>
  )
}

declare global {
  interface Window {
    rows: { open(list: List): void; change(list: Partial<List>): void }
  }
}

createRoot(document.getElementById('root')!).render(<Opened />)
