import type { Visit } from '../visit'

export async function seePosts({ hand }: Visit) {
  await hand.find('', { kind: 'article' })
  await hand.until(() =>
    [...document.querySelectorAll('article img')].some(each => (each as HTMLImageElement).naturalWidth),
  )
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
