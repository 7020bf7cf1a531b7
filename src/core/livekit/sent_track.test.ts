/*
 * Plays the room's side of a microphone's `SentTrack` with a fake room, where the test decides
 * when a publication arrives. It revokes the permission while the first track is under way, then
 * grants it again and checks that a second track ends up in the room.
 */
import { ConnectionState, RoomEvent, Track } from 'livekit-client/core'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { FakeTrack } from '@/platform/capture/testing'
import { SentTrack } from './sent_track'

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('MediaStream', class {})
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/**
 * Longer than the 100 ms that `SentTrack` waits before it publishes; the async variant also lets
 * pending promises go on.
 */
const pass = () => vi.advanceTimersByTimeAsync(200)

test('whoever is muted while their voice is still on its way is heard when they may be again', async () => {
  const arrivals: (() => void)[] = []
  const inRoom = new Set<unknown>()
  const listeners = new Map<string, (...args: unknown[]) => void>()
  const localParticipant = {
    permissions: {},
    publishTrack: (track: unknown) =>
      new Promise<void>(arrive =>
        arrivals.push(() => {
          inRoom.add(track)
          arrive()
        }),
      ),
    unpublishTrack: async (track: unknown) => inRoom.delete(track),
  }
  const room = {
    state: ConnectionState.Connected,
    localParticipant,
    on: (event: string, hear: () => void) => listeners.set(event, hear),
    off() {},
  }
  const microphone = new SentTrack(room as never, Track.Source.Microphone)
  const allow = (...canPublishSources: number[]) => {
    localParticipant.permissions = { canPublish: true, canPublishSources }
    listeners.get(RoomEvent.ParticipantPermissionsChanged)!(undefined, { isLocal: true })
  }
  allow(1, 2)
  void microphone.send(new FakeTrack('audio').asTrack)
  await pass()
  allow(1)
  // The first publication arrives after the removal was counted, so `SentTrack` has to unpublish
  // it itself: the room is empty below, and the second track is published anew.
  arrivals[0]!()
  void microphone.send(undefined)
  await pass()
  expect(inRoom.size).toBe(0)
  allow(1, 2)
  void microphone.send(new FakeTrack('audio').asTrack)
  await pass()
  arrivals[1]!()
  await pass()
  expect(inRoom.size).toBe(1)
})
