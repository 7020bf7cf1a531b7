/*
 * Lists how the address and code steps look for the gallery: waiting for input, refused, and with
 * a request under way. Each view gets fixed props inside a `Phone`, and its callbacks send
 * nothing.
 */
import { ApiException } from '@/core/network/api_exception'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { CodeView } from './code_screen'
import { EmailView } from './email_screen'

const refusal = (code: string) => new ApiException({ statusCode: 400, code })
/**
 * Shared by the code entries, which override what differs; only the plain one keeps the long
 * address. The 90 seconds run from the moment this module loads, not from when an entry is opened.
 */
const code = {
  email: 'alexandra.konstantinopolskaya-zarechnaya@example.com',
  codeLength: 6,
  resendAvailableAt: new Date(Date.now() + 90_000),
  isLoading: false,
  error: undefined,
  verify: async () => false,
  resend: () => {},
}

export default {
  address: (
    <Phone>
      <EmailView email={undefined} isLoading={false} error={undefined} send={() => {}} />
    </Phone>
  ),
  'address refused': (
    <Phone>
      <EmailView email="mira@example" isLoading={false} error={refusal('invalid_email')} send={() => {}} />
    </Phone>
  ),
  'address on its way': (
    <Phone>
      <EmailView email="mira@tavo.test" isLoading error={undefined} send={() => {}} />
    </Phone>
  ),
  code: (
    <Phone>
      <CodeView {...code} />
    </Phone>
  ),
  'code refused': (
    <Phone>
      <CodeView
        {...code}
        email="mira@tavo.test"
        resendAvailableAt={undefined}
        error={refusal('too_many_attempts')}
      />
    </Phone>
  ),
  'code on its way': (
    <Phone>
      <CodeView {...code} email="mira@tavo.test" isLoading />
    </Phone>
  ),
} satisfies Gallery
