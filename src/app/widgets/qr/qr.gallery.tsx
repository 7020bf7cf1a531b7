/*
 * Samples of the code and the scanner for the gallery. What the scanner reads is dropped, and a
 * camera error shows its own message in place of the picture.
 */
import { CameraOff } from 'lucide-react'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { MessageView } from '../states/states'
import { QrCode } from './qr_code'
import { QrScanner } from './qr_scanner'

export default {
  code: <QrCode text="https://tavo.example/i/ABCD-EFGH" label="Invitation" />,
  'scanner, where a camera may be used': (
    <Phone height={480}>
      <QrScanner
        active
        onDetect={() => {}}
        renderError={error => <MessageView icon={CameraOff} text={error.message} />}
      />
    </Phone>
  ),
} satisfies Gallery
