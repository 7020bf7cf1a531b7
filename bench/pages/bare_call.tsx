// The least that a page needs to take a call, or to watch a stream: the peer of the app in bench/calls.ts.
import Hls from 'hls.js/light'
import { Room, RoomEvent, Track } from 'livekit-client'

/**
 * Called anew for each request, so no two share a request id or an idempotency key.
 */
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

/** One button, and nothing else. */
function offer(name: string, press: () => Promise<void>) {
  const button = document.createElement('button')
  button.textContent = name
  // Empties the body first, so an earlier button or video goes away.
  document.body.replaceChildren(button)
  button.onclick = press
}

async function enter({ url, token }: { url: string; token: string }) {
  const room = new Room()
  // Listens before connecting, so that a track which arrives along with the connection is shown as
  // well.
  room.on(RoomEvent.TrackSubscribed, track => document.body.append(track.attach()))
  // `ring` publishes through this field after `enter` returns, so it has to hold the new room and
  // not the unconnected one from the start.
  bareCall.room = room
  await room.connect(url, token)
}

function play(url: string) {
  const video = document.createElement('video')
  document.body.append(video)
  const hls = new Hls()
  hls.loadSource(url)
  hls.attachMedia(video)
  void video.play()
  // Only a stream played over HLS replaces `leave`. For a room it stays as it was, and the room is
  // reached through `bareCall.room`.
  bareCall.leave = () => hls.destroy()
}

const bareCall = {
  room: new Room(),
  leave: () => {},

  ring(callId: string, accessToken: string) {
    offer('Accept', async () => {
      // Camera and microphone come before the answer: if they are refused, this throws and the
      // call is not accepted.
      const devices = await navigator.mediaDevices.getUserMedia({
        audio: true,
        video: { width: 1280, height: 720 },
      })
      const answer = await fetch(`/v1/calls/${callId}/accept`, {
        method: 'POST',
        headers: headers(accessToken),
        body: '{"protocol":"presence-v1"}',
      })
      await enter((await answer.json()).connection)
      for (const track of devices.getTracks()) {
        // A bare media track says only "audio" or "video", so LiveKit is told which device it
        // comes from.
        const source = track.kind === 'audio' ? Track.Source.Microphone : Track.Source.Camera
        await bareCall.room.localParticipant.publishTrack(track, { source })
      }
    })
  },

  show(streamId: string, accessToken: string) {
    offer('Watch', async () => {
      const answer = await fetch(`/v1/live/${streamId}/join?protocol=presence-v1`, {
        method: 'POST',
        headers: headers(accessToken),
        body: '{}',
      })
      const { playback } = await answer.json()
      // The service decides how the stream is watched: an HLS playlist has a `url`, anything else
      // a `connection` with the address and token of a room.
      if (playback.kind === 'hls') play(playback.url)
      else await enter(playback.connection)
    })
  },
}

declare global {
  interface Window {
    bareCall: typeof bareCall
  }
}

// Puts the object within reach of scripts evaluated in the page, which cannot see a module's own
// names.
window.bareCall = bareCall
