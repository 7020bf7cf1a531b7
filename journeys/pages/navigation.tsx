// A small app that has everything a stack can hold: for the checks of platform/navigation and its figures.
import { AlertDialog } from '@base-ui/react/alert-dialog'
import { Menu } from '@base-ui/react/menu'
import { type RefObject, useDeferredValue, useEffect, useRef, useState } from 'react'
import { createRoot } from 'react-dom/client'
import { Rows } from '@/app/widgets/paged/rows'
import { BrowserBackButton } from '@/platform/navigation/back_button'
import { Navigator } from '@/platform/navigation/navigator'
import { type Page, type Route, route } from '@/platform/navigation/page'
import { Sheet } from '@/platform/navigation/sheet'
import { Stack } from '@/platform/navigation/stack'
import { Tabs } from '@/platform/navigation/tabs'
import { useFrame, useGuard, useLife, usePage } from '@/platform/navigation/use_page'

export type Session = 'restoring' | 'in'

function Row({ i }: { i: number }) {
  const { nav } = usePage()
  const face = `conic-gradient(hsl(${i * 37} 60% 50%), hsl(${i * 91} 60% 30%))`
  return (
    <div className="row">
      <div className="face" style={{ background: face }} />
      <button type="button" onClick={() => nav.push(`/posts/${i}?from=list`, { seen: i })}>
        Member {i}
      </button>
      A line or two of text that wraps on a phone, number {i}.
    </div>
  )
}

const rows = (count: number) => [...Array(count).keys()].map(i => <Row key={i} i={i} />)

const places = [...Array(1000).keys()]
const keyOf = String
const drawRow = (i: number) => <Row i={i} />

/** A list that is as long as some in the app. */
function LongList({ length }: { length: number }) {
  const [items] = useState(() => places.slice(0, length))
  return (
    <div className="fill list">
      <Rows items={items} keyOf={keyOf} row={drawRow} />
    </div>
  )
}

/** Counts while it is mounted, to show that covered pages go on living. */
function Ticks() {
  const [ticks, setTicks] = useState(0)
  const { isCurrent, isPainted } = useLife()
  useEffect(() => {
    const timer = setInterval(() => setTicks(n => n + 1), 100)
    return () => clearInterval(timer)
  }, [])
  return (
    <small className="ticks" data-current={isCurrent} data-painted={isPainted}>
      {ticks}
    </small>
  )
}

function Bar({ title }: { title: string }) {
  const { nav } = usePage()
  return (
    <header>
      {nav.canPop && (
        <button type="button" aria-label="Back" onClick={() => nav.back()}>
          ‹
        </button>
      )}
      <h1 className="fill">{title}</h1>
      <Ticks />
    </header>
  )
}

function Tab({ name }: { name: string }) {
  const { nav, page } = usePage()
  return (
    <>
      <Bar title={name} />
      <header>
        <button type="button" onClick={() => nav.open('sheet', () => <Create />, page)}>
          Create
        </button>
        <button type="button" onClick={() => nav.push('/posts/new')}>
          Compose
        </button>
        <SortButton />
      </header>
      <LongList length={1000} />
    </>
  )
}

function Shell() {
  const { nav } = usePage()
  return (
    <Tabs>
      {chosen => (
        <nav className="bar">
          {tabs.map((tab, i) => (
            <button
              key={tab.path}
              type="button"
              role="tab"
              aria-selected={i === chosen}
              onClick={() => nav.switchTab(i)}
            >
              {tab.path}
            </button>
          ))}
        </nav>
      )}
    </Tabs>
  )
}

function Create() {
  const { nav, page } = usePage()
  return (
    <Sheet>
      {['Post', 'Story', 'Live'].map(name => (
        <button key={name} type="button" onClick={() => nav.close(page, name)}>
          {name}
        </button>
      ))}
    </Sheet>
  )
}

function SortButton() {
  const { nav } = usePage()
  const button = useRef<HTMLButtonElement>(null)
  const [order, setOrder] = useState<string>()
  const ask = async () => setOrder(await nav.open<string>('popup', () => <Sort anchor={button} />))
  return (
    <button ref={button} type="button" onClick={ask}>
      Sort{order && ` by ${order}`}
    </button>
  )
}

/** A ready-made menu as an entry of the stack: always open, and closing it closes the entry. */
function Sort({ anchor }: { anchor: RefObject<Element | null> }) {
  const { nav, page } = usePage()
  return (
    <Menu.Root open modal={false} onOpenChange={isOpen => isOpen || nav.dismiss(page)}>
      <Menu.Portal container={useFrame()}>
        <Menu.Positioner anchor={anchor} sideOffset={4} align="start">
          <Menu.Popup className="floating">
            {['name', 'date'].map(order => (
              <Menu.Item key={order} onClick={() => nav.close(page, order)}>
                By {order}
              </Menu.Item>
            ))}
          </Menu.Popup>
        </Menu.Positioner>
      </Menu.Portal>
    </Menu.Root>
  )
}

/** A ready-made dialog as an entry of the stack. */
function Confirm() {
  const { nav, page } = usePage()
  return (
    <AlertDialog.Root open onOpenChange={isOpen => isOpen || nav.dismiss(page)}>
      <AlertDialog.Portal container={useFrame()}>
        <AlertDialog.Backdrop className="shade" />
        <AlertDialog.Popup className="floating question">
          <AlertDialog.Title>Discard changes?</AlertDialog.Title>
          <button type="button" onClick={() => nav.close(page, false)}>
            Keep editing
          </button>
          <button type="button" onClick={() => nav.close(page, true)}>
            Discard
          </button>
        </AlertDialog.Popup>
      </AlertDialog.Portal>
    </AlertDialog.Root>
  )
}

function Post({ id }: { id: string }) {
  const { nav, page } = usePage()
  const isReady = useDeferredValue(true, false) // the list is built while the page is already coming in
  return (
    <>
      <Bar title={`Post ${id} ${page.query.get('from')} ${JSON.stringify(page.extra)}`} />
      <header>
        <button type="button" onClick={() => nav.push(`/posts/${id}/comments`)}>
          Comments
        </button>
        <button type="button" onClick={() => nav.open('sheet', () => <Delete post={page} />, page)}>
          More
        </button>
        <SortButton />
      </header>
      {isReady && <LongList length={300} />}
    </>
  )
}

/** Closes itself and the page that opened it. */
function Delete({ post }: { post: Page }) {
  const { nav, page } = usePage()
  const remove = () => {
    nav.close(page)
    nav.close(post, 'deleted')
  }
  return (
    <Sheet>
      <button type="button" onClick={remove}>
        Delete post
      </button>
    </Sheet>
  )
}

function Comments() {
  return (
    <Sheet>
      <div className="list">{rows(60)}</div>
      <input placeholder="Comment" />
    </Sheet>
  )
}

function Composer() {
  const { nav } = usePage()
  const [isChanged, setChanged] = useState(false)
  const ask = async () => (await nav.open<boolean>('popup', () => <Confirm />)) === true
  useGuard(isChanged ? ask : undefined)
  return (
    <>
      <Bar title="Compose" />
      <div className="form fill list">
        {[...Array(9).keys()].map(i => (
          <textarea
            key={i}
            aria-label={`Field ${i}`}
            rows={2}
            onChange={event => setChanged(event.target.value !== '')}
          />
        ))}
      </div>
    </>
  )
}

/** Throws while it is drawn, until `isMended` is set, or as it closes. */
function Fault({ when }: { when: string }) {
  const [isMended] = useState(() => window.isMended)
  useEffect(
    () => () => {
      if (when === 'closing') throw new Error('closing')
    },
    [when],
  )
  if (when === 'drawing' && !isMended) throw new Error('drawing')
  return <Bar title="Sound" />
}

const tabs: Route[] = ['/', '/search', '/reels', '/live', '/me'].map(path =>
  route(path, () => <Tab name={path} />),
)

const root = createRoot(document.getElementById('root')!)
const backButton = new BrowserBackButton()

function startSession() {
  const nav = new Navigator(
    {
      routes: [
        route('', () => <Shell />, { tabs }),
        route('/posts/new', () => <Composer />, { kind: 'fullscreen' }),
        route('/posts/:id/comments', () => <Comments />, { kind: 'sheet' }),
        route('/posts/:id', ({ id }) => <Post id={id} />),
        route('/stories/:id', ({ id }) => <Bar title={`Story ${id}`} />, { kind: 'fade' }),
        route('/faults/:when', ({ when }) => <Fault when={when} />),
        route('/call', () => <Bar title="Call" />, { kind: 'fullscreen', swipesAway: true }),
      ],
      notFound: () => <Bar title="Nothing here" />,
      broken: (_, retry) => (
        <button type="button" onClick={retry}>
          Again
        </button>
      ),
      redirect: () => undefined,
      start: backButton.opened ?? '/reels',
    },
    backButton,
  )
  Object.assign(window, { nav })
  root.render(<Stack nav={nav} />)
}

declare global {
  interface Window {
    /** The session that the app finds when it starts. */
    startSession?: Session
    nav: Navigator
    isMended?: boolean
  }
}

root.render('Tavo')
setTimeout(() => window.startSession === 'in' && startSession(), 50)
Object.assign(window, { signIn: startSession })
