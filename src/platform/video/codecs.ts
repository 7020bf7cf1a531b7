/** Whether the phone has hardware for it. Software can do it everywhere, but empties the battery. */
export async function encodesVp9(): Promise<boolean> {
  const video = { contentType: 'video/VP9', width: 1280, height: 720, bitrate: 2_000_000, framerate: 30 }
  try {
    const info = await navigator.mediaCapabilities.encodingInfo({ type: 'webrtc', video })
    return info.supported && info.powerEfficient
  } catch {
    // A browser that can't say has no such hardware.
    return false
  }
}

let isHevcTried = false

/** Called when the phone could not play HEVC after all, whatever it had promised. */
export const forgetHevc = () => {
  isHevcTried = true
}

export const decodesHevc = () =>
  !isHevcTried && document.createElement('video').canPlayType('video/mp4; codecs="hvc1.1.6.L93.B0"') !== ''
