/** 'denied': the member or the phone forbids it. 'unavailable': there is none, or somebody else holds it. */
export class CameraError extends Error {
  override readonly name = 'CameraError'

  constructor(
    readonly kind: 'denied' | 'unavailable',
    cause?: unknown,
  ) {
    super(`The camera is ${kind}`, { cause })
  }
}

export async function openBackCamera(): Promise<MediaStream> {
  try {
    return await navigator.mediaDevices.getUserMedia({
      video: { facingMode: 'environment', width: { ideal: 1280 }, height: { ideal: 720 } },
    })
  } catch (error) {
    if (!(error instanceof DOMException)) throw error
    throw new CameraError(error.name === 'NotAllowedError' ? 'denied' : 'unavailable', error)
  }
}

export function closeCamera(stream: MediaStream) {
  for (const track of stream.getTracks()) track.stop()
}
