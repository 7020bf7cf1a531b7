/** Phones whose owner has locked them down have none, nor have some browsers of tests. */
export const hasWebRtc = () => 'RTCPeerConnection' in globalThis
