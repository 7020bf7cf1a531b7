import type { Visit } from '../visit'

/** News lie over whatever is open, and leave by themselves. */
export async function hearOfMessage({ hand, controls }: Visit) {
  const [{ userId: from }, { userId: to }] = await Promise.all(
    ['nino', 'mira'].map(username => controls.ask('POST', 'logins', { username })),
  )
  const write = () => controls.ask('POST', 'messages', { from, to, text: 'Look outside!' })
  const isThere = (isWanted: boolean) =>
    [...document.querySelectorAll('[role=status] button')].some(each =>
      each.textContent.includes('Look outside!'),
    ) === isWanted
  await write()
  // Each stays for five seconds, which a busy machine may miss.
  const again = setInterval(write, 4_000)
  await hand.until(isThere, true).finally(() => clearInterval(again))
  await hand.until(isThere, false)
}
