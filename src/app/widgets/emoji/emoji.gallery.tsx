/*
 * Tries the emoji picker with a text that grows by each emoji chosen.
 */
import { useState } from 'react'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { Button } from '../button/button'
import { useEmojiPicker } from './use_emoji_picker'

function Writer() {
  const [text, setText] = useState('')
  // The picker stays open over several choices, so each is added to the text as it is by then, not
  // as it was at opening.
  const pickEmoji = useEmojiPicker()
  return (
    <div style={{ padding: 16 }}>
      <Button kind="outlined" onClick={() => pickEmoji(emoji => setText(before => before + emoji))}>
        Emoji
      </Button>
      <output>{text}</output>
    </div>
  )
}

export default {
  picker: (
    <Phone height={780}>
      <Writer />
    </Phone>
  ),
} satisfies Gallery
