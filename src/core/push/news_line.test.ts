/*
 * Checks that events wait by name until somebody listens for theirs; each carries its number in
 * the order of telling.
 */
import { expect, test } from 'vitest'
import { NewsLine } from './news_line'

test('who begins late hears once what they have missed, in its order, though others have begun before', async () => {
  const line = new NewsLine()
  const heard: string[] = []
  const hear = (...names: string[]) =>
    line.listen(({ name, payload }) => {
      // The line passes an event on to all its listeners: the names only decide what waits.
      if (names.includes(name)) heard.push(`${names[0]} ${payload.n}`)
    }, names)
  const tell = (...names: string[]) => {
    for (const name of names) line.tell({ name, payload: { n: ++told } })
  }
  let told = 0
  tell('call', 'alert')
  const stop = hear('call')
  await null
  tell('sanction', 'call', 'alert')
  expect(heard.splice(0)).toEqual(['call 1', 'call 4'])

  stop()
  hear('alert')
  hear('sanction')
  hear('call')
  // Told before the catch-up has run, alert 6 waits behind 2, 3 and 5.
  tell('alert')
  await null
  tell('sanction', 'call')
  expect(heard).toEqual(['alert 2', 'sanction 3', 'alert 5', 'alert 6', 'sanction 7', 'call 8'])
})
