interface PickOptions {
  /** MIME types, such as "image/*". */
  accept: string
  multiple?: boolean
  /** Straight to the phone's camera, the one at its back. */
  camera?: boolean
}

/** The phone's own picker, after a tap. Empty when the member went back. */
export function pickFiles({ accept, multiple = false, camera = false }: PickOptions): Promise<File[]> {
  const input = document.createElement('input')
  Object.assign(input, { type: 'file', accept, multiple, hidden: true })
  if (camera) input.capture = 'environment'
  // Some browsers forget an input that is not in the page, and with it what was picked.
  document.body.append(input)
  return new Promise<File[]>(resolve => {
    input.onchange = () => resolve([...input.files!])
    input.oncancel = () => resolve([])
    input.click()
  }).finally(() => input.remove())
}
