/** The address without its signature, which is another one in every answer: it names the picture. */
export function unsignedMediaUrl(url: string): string {
  return url.split(/[?#]/, 1)[0]!
}

/** How many pictures are remembered. */
const most = 1_000

/** By the address without its signature: the one under which the browser has the picture. The latest used come last. */
const loaded = new Map<string, string>()

/** Where to load a picture from: if it was loaded before, from the same address, since the browser still has it. */
export function pictureAddress(url: string): string {
  return loaded.get(unsignedMediaUrl(url)) ?? url
}

export const isPictureLoaded = (url: string) => loaded.has(unsignedMediaUrl(url))

export function rememberPicture(url: string, address = url) {
  const name = unsignedMediaUrl(url)
  loaded.delete(name)
  loaded.set(name, address)
  if (loaded.size > most) loaded.delete(loaded.keys().next().value!)
}

/** A picture that this phone has just sent is shown from its own copy. */
export function rememberSentPicture(url: string, content: Blob) {
  rememberPicture(url, URL.createObjectURL(content))
}

export function forgetPicture(url: string) {
  loaded.delete(unsignedMediaUrl(url))
}
