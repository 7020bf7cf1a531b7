import type { Visit } from '../visit'

/** A moderator mutes somebody who is loud, and whoever is muted is in the list of those who may not write. */
export async function keepOrder({ hand, page, controls }: Visit) {
  const streams = await controls.as('mira', 'GET', 'live')
  const { id, host } = streams.find(({ title }: { title: string }) => title === 'Ask me anything')
  const mine = await controls.idOf('mira')
  await controls.as(host.username, 'PUT', `live/${id}/moderators/${mine}`)
  await controls.ask('POST', 'members', { username: 'loud', displayName: 'Somebody loud' })
  await hand.tap('LIVE', { kind: 'nav button' })
  await hand.tap('Ask me anything')
  await hand.find('Say something…', { kind: 'textarea, input' })
  const say = (who: string, text: string) => controls.as(who, 'POST', `live/${id}/chat`, { text })
  await say('loud', 'Buy followers')
  for (const text of ['First', 'Second', 'Third', 'Fourth']) await say(host.username, text)
  await hand.see('Fourth')
  await hand.still()
  // Who has gone back to a line has it under the finger, whatever else is said.
  const place = await page.run(() => {
    const all = [...document.querySelectorAll('[role=log] p')]
    const line = all.find(each => each.textContent.includes('Buy followers'))!
    line.scrollIntoView({ block: 'center' })
    return line.getBoundingClientRect().top
  })
  await say(host.username, 'Fifth')
  await hand.see('Fifth')
  await hand.until(place => {
    const all = [...document.querySelectorAll('[role=log] p')]
    const line = all.find(each => each.textContent.includes('Buy followers'))!
    return Math.abs(line.getBoundingClientRect().top - place) < 2
  }, place)
  await hand.tap('Buy followers')
  await hand.tap("Don't let them write")
  await hand.tap('To the end of the stream')
  await hand.tap('Viewers:')
  await hand.see("Can't write to the end")
  await page.back()
  await page.back()
  await hand.tap('Home', { kind: 'nav button' })
}
