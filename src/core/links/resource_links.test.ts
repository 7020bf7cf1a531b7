/*
 * Checks both directions of the public links, from an id to an address and back, where any address
 * other than the exact one must name nothing.
 */
import { expect, test } from 'vitest'
import { ResourceLinks } from './resource_links'

const id = '0F8FAD5B-d9cb-469f-a165-70867728950e'
const people = new ResourceLinks(new URL('https://tavo.test/u/'))

test('a link has one slash before the id, however the base ends', () => {
  for (const base of ['https://tavo.test/u', 'https://tavo.test/u/'])
    expect(new ResourceLinks(new URL(base)).urlOf(id)).toBe(`https://tavo.test/u/${id}`)
  expect(() => people.urlOf('../admin')).toThrow('valid id')
})

// The capital host and port 443 pass because URL normalises both before href is compared; the id's
// own letters are kept by urlOf and lowered by idFrom.
test.each([
  [`https://tavo.test/u/${id}`, id.toLowerCase()],
  [`https://TAVO.test:443/u/${id}`, id.toLowerCase()],
  [`https://tavo.test/u/${id}/`, undefined],
  [`https://tavo.test/u/${id}?from=mail`, undefined],
  [`https://tavo.test/u/${id}#top`, undefined],
  [`https://anna@tavo.test/u/${id}`, undefined],
  [`http://tavo.test/u/${id}`, undefined],
  [`https://tavo.test:8443/u/${id}`, undefined],
  [`https://tavo.test/u/x/${id}`, undefined],
  [`https://tavo.test/l/${id}`, undefined],
  ['https://tavo.test/u/anna', undefined],
])('%s names %s', (url, expected) => expect(people.idFrom(new URL(url))).toBe(expected))
