/*
 * Checks that gift files are shared, verified and cleared, by counting how often the network is
 * asked. Each test starts with an empty store in memory.
 */
import { expect, test } from 'vitest'
import { LocalStore } from '@/core/storage/local_store'
import { memoryFiles } from '@/platform/files/memory_files'
import { sha256 } from '@/platform/files/sha256'
import { GiftFiles } from './gift_files'

const content = new TextEncoder().encode('a heart that beats')

async function phone() {
  const store = new LocalStore(memoryFiles(), 'device')
  const network = { answer: content, requests: 0 }
  // The answer is looked up at each request, so a test can change what the network sends midway.
  const files = new GiftFiles(store, async () => {
    network.requests++
    return new Response(network.answer)
  })
  const asset = { url: 'https://media.test/heart?1', sha256: await sha256(content), size: content.length }
  const read = async (url = asset.url) =>
    new Uint8Array(await (await files.get({ ...asset, url })).arrayBuffer())
  return { store, network, files, asset, read }
}

test('a file of a gift is loaded once, whoever asks and however its address is signed', async () => {
  const { network, read } = await phone()
  // The two addresses differ in their query, but the checksum is the same, so the second call
  // joins the first download.
  expect(await Promise.all([read(), read('https://media.test/heart?2')])).toEqual([content, content])
  expect(await read()).toEqual(content)
  expect(network.requests).toBe(1)
})

test('a file that is not what was promised fails, and is loaded anew the next time', async () => {
  const { store, network, asset, read } = await phone()
  // Reversed bytes keep the size, so only the checksum can tell them apart.
  network.answer = content.toReversed()
  await expect(read()).rejects.toThrow('Gift asset checksum mismatch')
  network.answer = content
  await read()
  // A damaged file in the store fails once and is deleted. The count is three: the wrong answer,
  // the right one and the reload after the damage.
  await store.keepFile(`gift-${asset.sha256}`, new Blob(['half of it']))
  await expect(read()).rejects.toThrow('Gift asset checksum mismatch')
  expect(await read()).toEqual(content)
  expect(network.requests).toBe(3)
})

test('files that no gift uses any more make room', async () => {
  const { network, files, asset, read } = await phone()
  await read()
  const gift = { id: '', nameEn: '', nameRu: '', durationMs: 1000, width: 1, height: 1 }
  await files.keepOnly([{ ...gift, cover: asset, animation: asset, audio: asset }])
  await read()
  expect(network.requests).toBe(1)
  // With no gifts left, the kept file goes and the next read downloads it again.
  await files.keepOnly([])
  await read()
  expect(network.requests).toBe(2)
})
