import { useEffect, useRef } from 'react'
import { texts } from '@/core/l10n/texts'

/** What hosts and guests are asked before they leave the air, on the stream's screen or in the small window. */
export const endQuestions = texts({
  en: {
    host: { title: 'End the stream?', confirm: 'End', cancel: 'Keep streaming' },
    guest: {
      title: 'Leave the air?',
      message: 'You will keep watching the stream',
      confirm: 'Leave the air',
    },
    closing: 'You will stop watching the stream, too',
    opening: 'You are on air in another stream. If you open this one, you leave that one',
    goingOn: 'You are on air in a stream. If you go on, you leave the air',
  },
  ru: {
    host: { title: 'Завершить эфир?', confirm: 'Завершить', cancel: 'Продолжить' },
    guest: {
      title: 'Покинуть эфир?',
      message: 'Вы продолжите смотреть трансляцию',
      confirm: 'Покинуть эфир',
    },
    closing: 'Вы перестанете смотреть и саму трансляцию',
    opening: 'Вы сейчас гость другого эфира и покинете его, если откроете этот',
    goingOn: 'Вы сейчас гость эфира и покинете его, если продолжите',
  },
})

/** Gives what takes such a question back, once that has ended by itself which `isOn` now. */
export function useWithdrawal(isOn: boolean) {
  const over = useRef(new AbortController())
  useEffect(() => {
    if (!isOn) return undefined
    const end = new AbortController()
    over.current = end
    return () => end.abort()
  }, [isOn])
  return () => over.current.signal
}
