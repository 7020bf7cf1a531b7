/*
 * Shows the button that sends a reaction to a stream and lets the member choose another. While no
 * choice is loaded, it offers to load it again; after that `Quick` takes over. A tap goes straight
 * to the `LiveReactions` of the stream, while a long press or the `KeyWay` opens the palette as a
 * popup. What is picked there is first stored, then sent as a tap of its own.
 */
import { ChevronDown, Ellipsis, RefreshCw } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { KeyWay } from '@/app/widgets/long_press/key_way'
import { useLongPress } from '@/app/widgets/long_press/use_long_press'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { hasActiveTavoPlusProvider } from '@/features/subscriptions/presentation/tavo_plus'
import { useScope, useWatch } from '@/platform/container/react'
import { useFrame, usePage } from '@/platform/navigation/use_page'
import { followDrumming } from '@/platform/touch/drumming'
import { clickUnderFinger } from '@/platform/touch/haptics'
import { type LiveReaction, reactionEmoji, reactionsFor } from '../domain/reaction'
import { liveReactionsProvider } from './live_reactions'
import { chosenReactionProvider, quickReactionProvider } from './quick_reaction'
import { ReactionIcon } from './reaction_icon'
import { paletteTexts, ReactionPalette, reactionTexts } from './reaction_palette'
import styles from './reactions.module.css'

const buttonTexts = texts({
  en: { react: 'React', hold: 'Hold to choose' },
  ru: { react: 'Реакция', hold: 'Удерживайте для выбора' },
})

/** A tap sends the member's reaction, and a finger that rests there chooses another one. */
export function ReactionButton({ streamId }: { streamId: string }) {
  const { react } = useTexts(buttonTexts)
  const scope = useScope()
  const { value, busy } = useWatch(quickReactionProvider)
  if (value) return <Quick streamId={streamId} reaction={value} />
  // The choice is what gets loaded; the quick reaction is derived from it and follows by itself.
  const retry = () => scope.invalidate(chosenReactionProvider)
  return <IconButton icon={RefreshCw} label={react} busy={busy} onClick={retry} />
}

function Quick({ streamId, reaction }: { streamId: string; reaction: LiveReaction }) {
  const t = useTexts(buttonTexts)
  const names = useTexts(reactionTexts)
  const { choose: menu } = useTexts(paletteTexts)
  const scope = useScope()
  const { nav } = usePage()
  const frame = useFrame()
  const { runUserAction } = useUserActions()
  const button = useRef<HTMLButtonElement>(null)
  const [isBusy, setBusy] = useState(false)
  /** Sends the tap straight to what flies over the picture, so that nothing is drawn anew here. */
  const send = (which: LiveReaction) => {
    clickUnderFinger()
    scope.read(liveReactionsProvider(streamId)).tap(which)
  }

  const choose = async () => {
    // A function, since it is asked twice: when the palette opens and after it closes, for Tavo+
    // may have ended or begun in between.
    const offered = () => reactionsFor(scope.read(hasActiveTavoPlusProvider))
    const [corner, page] = [button.current!, frame!].map(each => each.getBoundingClientRect())
    // Distances from the right and lower edges of the page: with the page ending at 390 and the
    // button beginning at 330, `right` is 60.
    const place = { right: page!.right - corner!.left, bottom: page!.bottom - corner!.top }
    const chosen = await nav.open<LiveReaction>('popup', page => (
      <ReactionPalette
        place={place}
        offered={offered()}
        current={reaction}
        choose={each => nav.close(page, each)}
      />
    ))
    // Nothing is chosen if the palette was dismissed, and the button may be gone by the time it
    // closes.
    if (!chosen || !offered().includes(chosen) || !button.current) return
    setBusy(true)
    try {
      await scope.read(chosenReactionProvider.controller).choose(chosen)
      // If the button went away during the write, the choice is kept but no reaction is sent.
      if (button.current) send(chosen)
    } finally {
      setBusy(false)
    }
  }
  // Sees the reaction of the latest render, so a new choice need not be among the dependencies of
  // the effect below, which would otherwise start to follow the finger anew.
  const tap = useEffectEvent(() => send(reaction))
  // While a choice is being stored, taps are not followed, and a long press and clicks do nothing
  // either; otherwise the old reaction could still be sent.
  useEffect(() => (isBusy ? undefined : followDrumming(button.current!, () => tap())), [isBusy])
  const open = () => void runUserAction(choose)
  useLongPress(button, isBusy ? null : open)
  // Uses the emoji where the reaction has one, and its name in the member's language where it has
  // none.
  const label = `${t.react} ${reactionEmoji[reaction] ?? names[reaction]}. ${t.hold}`
  return (
    <div className={styles.quick}>
      <button
        ref={button}
        type="button"
        className={styles.button}
        title={label}
        aria-label={label}
        aria-disabled={isBusy}
        onClick={() => isBusy || send(reaction)}
      >
        <ReactionIcon reaction={reaction} />
        <ChevronDown size={16} aria-hidden="true" />
      </button>
      <KeyWay icon={Ellipsis} label={menu} onClick={() => isBusy || open()} />
    </div>
  )
}
