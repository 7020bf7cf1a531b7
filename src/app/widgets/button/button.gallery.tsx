/*
 * Shows the kinds of `Button` in their various states, and one `IconButton`, for the gallery.
 */
import { ScanQrCode, Settings } from 'lucide-react'
import type { Gallery } from '@/gallery/gallery'
import { Button } from './button'
import { IconButton } from './icon_button'

/**
 * `busy` disables the button too, but the label stays under the spinner, so it can be compared
 * with the disabled one.
 */
export default {
  filled: <Button icon={<ScanQrCode />}>Scan invitation QR</Button>,
  'filled, disabled': <Button disabled>Get the code</Button>,
  'filled, busy': <Button busy>Get the code</Button>,
  'filled, compact': <Button compact>Follow</Button>,
  outlined: <Button kind="outlined">Enter invitation code</Button>,
  'outlined, disabled': (
    <Button kind="outlined" disabled>
      Enter invitation code
    </Button>
  ),
  text: <Button kind="text">I have an account — sign in</Button>,
  icon: <IconButton icon={Settings} label="Settings" />,
} satisfies Gallery
