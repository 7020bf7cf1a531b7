// A form and a few buttons: for the checks of the interface kit.
import { Copy } from 'lucide-react'
import { useRef, useState } from 'react'
import { createRoot } from 'react-dom/client'
import { AbovePages, LayerAbovePages } from '@/app/widgets/above_pages/above_pages'
import { Button } from '@/app/widgets/button/button'
import { UnsavedChangesGuard } from '@/app/widgets/dialogs/unsaved_changes_guard'
import { dialogsAbovePagesProvider, useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useEmojiPicker } from '@/app/widgets/emoji/use_emoji_picker'
import { FeedbackBar } from '@/app/widgets/feedback/feedback_bar'
import { feedbackMessagesProvider } from '@/app/widgets/feedback/feedback_messages'
import { TextField } from '@/app/widgets/fields/text_field'
import { useLongPress } from '@/app/widgets/long_press/use_long_press'
import { PinchZoom } from '@/app/widgets/pinch_zoom/pinch_zoom'
import { QrScanner } from '@/app/widgets/qr/qr_scanner'
import { AppSwitchListTile } from '@/app/widgets/rows/switch_row'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { feedbackProvider } from '@/core/errors/feedback'
import { useUserActions } from '@/core/errors/react'
import { appLocaleProvider } from '@/core/l10n/localizations'
import { openPagesProvider } from '@/core/navigation/open_pages'
import { createScope, override } from '@/platform/container/container'
import { ScopeProvider } from '@/platform/container/react'
import { Navigator } from '@/platform/navigation/navigator'
import { route } from '@/platform/navigation/page'
import { Stack } from '@/platform/navigation/stack'
import { usePage } from '@/platform/navigation/use_page'
import { keepFocusInView } from '@/platform/screen/keyboard'

const face = 'conic-gradient(gold, darkred, gold)'

function Home() {
  const pickEmoji = useEmojiPicker()
  const [picked, setPicked] = useState('')
  const { nav } = usePage()
  const { showFeedback } = useUserActions()
  return (
    <>
      <Button onClick={() => nav.push('/form')}>Edit</Button>
      <Button onClick={() => showFeedback('Saved')}>Save</Button>
      <Button onClick={() => pickEmoji(emoji => setPicked(before => before + emoji))}>Emoji</Button>
      <output>{picked}</output>
      <Button onClick={() => nav.push('/scan')}>Scan</Button>
      <Button onClick={() => nav.push('/calls')}>Calls</Button>
      <Message />
      <div style={{ width: 120, margin: '100px auto' }}>
        <PinchZoom
          imageKey="face"
          zoomed={() => <div data-testid="near" style={{ height: '100%', background: face }} />}
        >
          <div data-testid="face" style={{ height: 120, background: face }} />
        </PinchZoom>
      </div>
    </>
  )
}

/** A message in a list that scrolls. */
function Message() {
  const { showActionSheet } = useDialogs()
  const message = useRef<HTMLButtonElement>(null)
  const [taps, setTaps] = useState(0)
  const actions = [{ label: 'Copy', value: 'copy', icon: Copy }]
  useLongPress(message, () => void showActionSheet('Message', actions))
  return (
    <div style={{ height: 120, overflowY: 'auto', touchAction: 'pan-y' }}>
      <button ref={message} type="button" style={{ height: 400 }} onClick={() => setTaps(taps + 1)}>
        Hello, {taps} taps
      </button>
    </div>
  )
}

function Form() {
  const [text, change] = useState('')
  const [isBusy, setBusy] = useState(false)
  return (
    <>
      <TopBar title="Form" />
      <UnsavedChangesGuard isDirty={text !== ''} busy={isBusy} />
      <div style={{ flex: 1, overflowY: 'auto', padding: '16px 16px calc(var(--inset-bottom) + 16px)' }}>
        <AppSwitchListTile
          title="Saving"
          explanation="Why it takes long"
          value={isBusy}
          onChanged={setBusy}
        />
        {[...Array(8).keys()].map(n => (
          <TextField key={n} label={`Other ${n}`} value="" onChanged={() => {}} />
        ))}
        <TextField label="Name" help="As friends call you" value={text} onChanged={change} />
      </div>
    </>
  )
}

function Scan() {
  const { showConfirmDialog } = useDialogs()
  const [found, show] = useState('')
  return (
    <>
      <TopBar title="Scan" />
      <Button onClick={() => showConfirmDialog({ title: 'Covered?', confirm: 'No' })}>Cover</Button>
      <p>{found}</p>
      <QrScanner active onDetect={texts => show(texts.join())} renderError={error => error.kind} />
    </>
  )
}

/** Much at once: a message that can be answered, news, a tile, and somebody who calls, but not for long. */
function Calls() {
  const [answer, hear] = useState('')
  const { showFeedback } = useUserActions()
  const begin = () => {
    const refused = 'The service has refused your post from this morning'
    void showFeedback(refused, { label: 'Look at it', run: () => hear('Looked') })
    const call = new AbortController()
    const question = { title: 'Mira calls', confirm: 'Answer', withdrawn: call.signal }
    const { showConfirmDialog } = scope.read(dialogsAbovePagesProvider)()!
    void showConfirmDialog(question).then(agreed => hear(agreed ? 'Answered' : 'Missed'))
    hangUp = () => call.abort()
  }
  return (
    <>
      <TopBar title="Calls" />
      <Button onClick={begin}>Begin</Button>
      <output>{answer}</output>
      <AbovePages place="tile">
        <Button style={{ height: '100%', pointerEvents: 'auto' }}>Tile</Button>
      </AbovePages>
      <AbovePages place="banner">
        <Button style={{ pointerEvents: 'auto' }}>
          News of many words, for whoever wants to read them all
        </Button>
      </AbovePages>
    </>
  )
}
let hangUp = () => {}
addEventListener('offline', () => hangUp())

const nav = new Navigator({
  routes: [
    route('/', () => <Home />),
    route('/form', () => <Form />),
    route('/scan', () => <Scan />),
    route('/calls', () => <Calls />),
  ],
  notFound: () => null,
  redirect: () => undefined,
})
const scope = createScope({
  overrides: [
    override(appLocaleProvider, () => 'en'),
    override(openPagesProvider, () => () => nav),
    override(feedbackProvider, ref => ref.read(feedbackMessagesProvider.controller)),
  ],
})

keepFocusInView()

createRoot(document.getElementById('root')!).render(
  <ScopeProvider scope={scope}>
    <Stack nav={nav} />
    <LayerAbovePages />
    <FeedbackBar />
  </ScopeProvider>,
)
