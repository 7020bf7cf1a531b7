/** False on phones whose owner has locked them down, and in some browsers of tests. */
export const hasWebRtc = () => 'RTCPeerConnection' in globalThis
