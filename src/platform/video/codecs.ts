/** Software can do it everywhere, and empties the battery. */
export async function encodesVp9(): Promise<boolean> {
  const video = { contentType: 'video/VP9', width: 1280, height: 720, bitrate: 2_000_000, framerate: 30 }
  try {
    const info = await navigator.mediaCapabilities.encodingInfo({ type: 'webrtc', video })
    return info.supported && info.powerEfficient
  } catch {
    // A browser that can't say has none.
    return false
  }
}

let isHevcTried = false

/** It was tried, and the phone could not do it after all. */
export const forgetHevc = () => {
  isHevcTried = true
}

export const decodesHevc = () =>
  !isHevcTried && document.createElement('video').canPlayType('video/mp4; codecs="hvc1.1.6.L93.B0"') !== ''
