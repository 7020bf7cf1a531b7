import type { Visit } from '../visit'

/** Reports a post with words of one's own, for which the sheet has to stay above the keyboard. */
export async function reportPost({ hand }: Visit) {
  await hand.tap('Home', { kind: 'nav button' })
  await hand.tap('More', { kind: 'article button', exact: true })
  await hand.tap('Report', { exact: true })
  await hand.tap('Something else', { exact: true })
  await hand.type('Describe it briefly', 'Not their photo')
  await hand.tap('Send', { exact: true })
  await hand.see('Report sent. Our moderators will review it.')
}
