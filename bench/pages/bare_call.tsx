// The least that a page needs to take a call: the peer of the app in bench/calls.ts.
import { Room, RoomEvent, Track } from 'livekit-client'

const headers = (accessToken: string) => ({
  authorization: `Bearer ${accessToken}`,
  'content-type': 'application/json',
  'x-request-id': crypto.randomUUID(),
  'idempotency-key': crypto.randomUUID(),
  'x-app-platform': 'android',
  'x-app-version': '0.7.333',
  'x-tavo-live-backgrounds': '2',
  'accept-language': 'en',
})

const bareCall = {
  room: new Room(),

  /** With a tap, on the whole page. */
  async offer(callId: string, accessToken: string) {
    const button = document.createElement('button')
    button.textContent = 'Accept'
    document.body.replaceChildren(button)
    button.onclick = async () => {
      const devices = await navigator.mediaDevices.getUserMedia({
        audio: true,
        video: { width: 1280, height: 720 },
      })
      const answer = await fetch(`/v1/calls/${callId}/accept`, {
        method: 'POST',
        headers: headers(accessToken),
        body: '{"protocol":"presence-v1"}',
      })
      const { connection } = await answer.json()
      const room = new Room()
      room.on(RoomEvent.TrackSubscribed, track => document.body.append(track.attach()))
      bareCall.room = room
      await room.connect(connection.url, connection.token)
      for (const track of devices.getTracks()) {
        const source = track.kind === 'audio' ? Track.Source.Microphone : Track.Source.Camera
        await room.localParticipant.publishTrack(track, { source })
      }
    }
  },
}

declare global {
  interface Window {
    bareCall: typeof bareCall
  }
}

window.bareCall = bareCall
