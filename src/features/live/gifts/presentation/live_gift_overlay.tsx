import { Gift } from 'lucide-react'
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { Spoken } from '@/app/widgets/spoken/spoken'
import { reporter } from '@/core/errors/reporter'
import { useTexts } from '@/core/l10n/react'
import { playbackFocusProvider } from '@/core/lifecycle/playback_focus'
import { giftsRepositoryProvider } from '@/features/gifts/data/gifts_repository'
import type { GiftDefinition } from '@/features/gifts/domain/gift'
import { GiftCover } from '@/features/gifts/presentation/gift_cover'
import { giftTexts } from '@/features/gifts/presentation/gift_texts'
import { SentBy } from '@/features/gifts/presentation/sent_by'
import { useLocalAddress } from '@/features/media/presentation/use_local_address'
import { useScope, useWatch } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import { openMovingPicture } from '@/platform/pictures/moving_picture'
import { prefersStillness } from '@/platform/screen/motion'
import { after } from '@/platform/time/timers'
import type { GiftDelivery } from '../domain/gift_delivery'
import { GiftEffect } from './gift_effect'
import { giftSoundProvider } from './gift_sound'
import styles from './gifts.module.css'
import { giftClockProvider, liveGiftsProvider } from './live_gifts'

interface Shown {
  readonly gift: GiftDelivery
  readonly isOver: boolean
}

/** Over the picture of a stream: the gift that plays now. One that was cut short does not begin again. */
export function LiveGiftOverlay({ streamId }: { streamId: string }) {
  const active = useWatch(liveGiftsProvider(streamId), ({ value }) => value?.active)
  const { isPainted } = useLife()
  const mayPlay = useWatch(playbackFocusProvider) && isPainted
  const [shown, show] = useState<Shown>()
  const clock = useWatch(giftClockProvider)
  // Without a line, nobody hears that a gift is over: the clock knows.
  const isNew = active && active.id !== shown?.gift.id && clock.remaining(active) > 0
  if (mayPlay && isNew) show({ gift: active, isOver: false })
  else if (shown && !shown.isOver && !(mayPlay && active)) show({ ...shown, isOver: true })
  const played = shown && !shown.isOver ? shown.gift : undefined
  return (
    <>
      <Spoken isNews>{played && <GiftInWords {...played} />}</Spoken>
      {played && (
        <PlayedGift key={played.id} delivery={played} end={() => show({ gift: played, isOver: true })} />
      )}
    </>
  )
}

function GiftInWords({ item: { gift, sender } }: GiftDelivery) {
  const t = useTexts(giftTexts)
  return (
    <>
      {t.nameOf(gift)}. <SentBy sender={sender} />
    </>
  )
}

interface PlayedGiftProps {
  delivery: GiftDelivery
  end: () => void
}

function PlayedGift({ delivery, end }: PlayedGiftProps) {
  const name = useTexts(giftTexts).nameOf(delivery.item.gift)
  const scope = useScope()
  const canvas = useRef<HTMLCanvasElement>(null)
  const [isMoving, setMoving] = useState(false)
  /** The animation, where the browser plays it by itself: once for each address, so each gift gets a new one. */
  const [whole, setWhole] = useState<Blob>()
  const address = useLocalAddress(whole)
  const { gift, sender } = delivery.item

  const over = useEffectEvent(() => {
    if (!isMoving && !address && !prefersStillness())
      reporter.recordMessage('Live gift animation was not ready before its deadline')
    end()
  })
  useEffect(() => after(scope.read(giftClockProvider).remaining(delivery), () => over()), [scope, delivery])

  // Ends together with the canvas: on a busy phone, another frame may be due before other effects are cleared away.
  useLayoutEffect(() => {
    const clock = scope.read(giftClockProvider)
    const files = scope.read(giftsRepositoryProvider)
    const sound = scope.read(giftSoundProvider)
    const effect = new GiftEffect({
      elapsed: () => clock.elapsed(delivery),
      open: async () => openMovingPicture(await files.assetFile(gift.animation)),
      draw({ image }) {
        setMoving(true)
        const pen = canvas.current!.getContext('2d')!
        pen.clearRect(0, 0, gift.width, gift.height)
        pen.drawImage(image, 0, 0, gift.width, gift.height)
      },
      async playWhole() {
        setWhole(await files.assetFile(gift.animation))
      },
      clear: () => setMoving(false),
      loadSound: () => files.assetFile(gift.audio),
      playSound: sound.play,
      stopSound: sound.stop,
    })
    // Who asked for less movement only sees the cover, and who has given it.
    if (!prefersStillness()) void effect.play()
    return () => effect.finish()
  }, [scope, delivery, gift])

  return (
    <div className={styles.effect} data-gift>
      <canvas ref={canvas} width={gift.width} height={gift.height} hidden={!isMoving} />
      {address && <img src={address} alt="" />}
      {!isMoving && !address && (
        <div className={styles.cover}>
          <Cover gift={gift} />
          <b>{name}</b>
        </div>
      )}
      <p>
        <SentBy sender={sender} />
      </p>
    </div>
  )
}

/** The cover of a gift. Until it is loaded, and when it can't be, an icon stands for it. */
function Cover({ gift }: { gift: GiftDefinition }) {
  const [isShown, setShown] = useState(false)
  return (
    <span>
      {!isShown && <Gift size={48} aria-hidden="true" />}
      <GiftCover
        gift={gift}
        size={192}
        onShown={() => setShown(true)}
        onFailed={() => reporter.recordMessage('Live gift cover could not be loaded')}
      />
    </span>
  )
}
