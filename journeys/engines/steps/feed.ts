import { expect } from '@playwright/test'
import type { Visit } from '../visit'

export async function seePosts({ hand }: Visit) {
  await hand.tap('Home', { kind: 'nav button' })
  await hand.find('', { kind: 'article' })
  await hand.until(() =>
    [...document.querySelectorAll('article img')].some(each => (each as HTMLImageElement).naturalWidth),
  )
}

/** The heart is there at once, and the service hears of it. */
export async function likePost({ hand, controls }: Visit) {
  await hand.tap('Like', { kind: 'article button', exact: true })
  await hand.until(() => document.querySelector('article button[aria-pressed=true]'))
  const likes = async () =>
    (await controls.requests('/v1/posts/*')).filter(({ path }) => path.endsWith('/like'))
  await expect.poll(async () => (await likes()).map(each => each.status)).toEqual([200])
}

/** Many screens down, more posts come in time. */
export async function scrollFar({ hand }: Visit) {
  await hand.until(() => {
    const list = [...document.querySelectorAll('ul')].find(each => each.querySelector('article'))!
      .parentElement!
    list.scrollTop += 2000
    return list.scrollTop > 15_000
  })
}
