/*
 * Offers to send the code again and counts down the seconds until that is allowed. The time left
 * is worked out anew from the clock at each drawing, so a late timer cannot make the countdown
 * drift.
 */
import { useEffect, useReducer } from 'react'
import { Button } from '@/app/widgets/button/button'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useLife } from '@/platform/navigation/use_page'
import { after } from '@/platform/time/timers'

const resendTexts = texts({
  en: { again: 'Send the code again', againIn: (seconds: number) => `Send again in ${seconds} s` },
  ru: { again: 'Отправить код снова', againIn: seconds => `Отправить снова через ${seconds} с` },
})

interface ResendButtonProps {
  availableAt: Date | undefined
  busy: boolean
  onResend: () => void
}

export function ResendButton({ availableAt, busy, onResend }: ResendButtonProps) {
  const t = useTexts(resendTexts)
  const { isPainted } = useLife()
  const [, redraw] = useReducer(draws => draws + 1, 0)
  // Without a time the difference is far below zero and becomes 0, so the button can be used at
  // once.
  const left = Math.max(0, (availableAt?.getTime() ?? 0) - Date.now())

  // Each time this is drawn, it waits for the next full second, so that the label changes exactly then.
  useEffect(() => {
    // With 12,300 ms left the label says 13 and the next drawing comes after 300 ms. At exactly
    // 12,000 the remainder is 0, so a whole second is waited instead.
    if (isPainted && left > 0) return after(left % 1000 || 1000, redraw)
    return undefined
  })

  return (
    <Button kind="text" disabled={left > 0 || busy} onClick={onResend}>
      {left > 0 ? t.againIn(Math.min(3600, Math.ceil(left / 1000))) : t.again}
    </Button>
  )
}
