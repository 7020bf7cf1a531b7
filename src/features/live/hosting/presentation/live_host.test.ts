/*
 * Plays a host's stream from the preview to its end, with a fake phone and a fake service on a
 * fake clock. `atTheCamera` builds the scene: faults are queued in it, each request writes itself
 * into `asked`, and `pass` moves time on. Single tests follow one story each, and a table checks
 * the final state together with the exact order of requests. The last test plays random acts and
 * checks what has to hold whatever their order. Promises of the host are mostly not awaited
 * directly, since they may settle only once the clock is moved.
 */
import fc from 'fast-check'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports } from '@/core/auth/testing'
import { CaptureBusy, CaptureCoordinator } from '@/core/livekit/capture_coordinator'
import { ApiException } from '@/core/network/api_exception'
import { wait } from '@/platform/time/timers'
import { FakePhone } from '../../data/testing'
import { type LiveHostState, LiveHostTrouble } from '../domain/live_host_state'
import { AnnouncedMicrophone } from './announced_microphone'
import type { HostNeeds } from './host_needs'
import { LiveHost } from './live_host'

// Fake timers come first, so that whatever is made in a test already waits on them. The stubbed
// navigator is empty: a browser feature looked up on it isn't found.
beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('navigator', {})
  collectReports()
  // The waits between attempts differ from phone to phone.
  vi.spyOn(Math, 'random').mockReturnValue(0.5)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/**
 * The async variant lets promise callbacks run between timers, so a chain of requests and waits
 * gets on within one call. `pass(0)` serves to let those that are already due run.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)
const refusal = (code: string) => new ApiException({ statusCode: 409, code })

/**
 * These name the queues of faults as well as the entries of the log. `microphone` is used only for
 * faults: what was told about it goes to `said`.
 */
type Request = 'start' | 'ready' | 'heartbeat' | 'join' | 'end' | 'abandon' | 'microphone'
type Fault = ApiException | undefined
type MediaFault = ReturnType<FakePhone['fault']>

/** Somebody in front of their camera. `faults` are met once each. */
function atTheCamera(mediaFaults: MediaFault[] = []) {
  // A queue for each request: the first fault is taken by the next such request, and an empty or
  // absent queue means success.
  const faults: Partial<Record<Request, Fault[]>> = {}
  // The log of requests, with the stream's title or the connection's id where there is one. Tests
  // compare it whole, so an extra request fails them too.
  const asked: string[] = []
  // Only what the service accepted: a microphone request that meets a fault isn't in here.
  const said: boolean[] = []
  /** The stream at the service, by whichever phone it is sent. */
  const stream = { isOpen: false, microphoneOn: true }
  // What the service claims to receive, as told in a heartbeat. It is apart from what the phone
  // sends, so a test can let a voice get lost on the way.
  const sources = { camera: true, microphone: true }
  const phone = new FakePhone(() => mediaFaults.shift())
  const own = phone.makeOwn({ isSeen: true })
  const announced = new AnnouncedMicrophone()
  const coordinator = new CaptureCoordinator(() => {})
  let connections = 0
  // Written down before the wait, so that the log has the order of asking and also holds requests
  // that fail. The fault is taken after the 20 ms: one that is queued while the request is under
  // way still meets it.
  const ask = async (request: Request, words = '') => {
    asked.push(`${request}${words}`)
    await wait(20)
    const fault = faults[request]?.shift()
    if (fault) throw fault
  }
  // Numbers the connections c1, c2 and so on for the whole scene, also across hosts. The log
  // thereby shows which one a request was about.
  const connection = (replacing = false) => ({
    url: 'u',
    token: 't',
    connectionId: `c${++connections}`,
    replacing,
  })
  const service = {
    async start(title, visibility) {
      await ask('start', ` ${title}`)
      // Read before the stream is opened, or it would be true for a new stream as well. A new
      // stream begins with the microphone on; a resumed one keeps what the service knew.
      const resumed = stream.isOpen
      Object.assign(stream, { isOpen: true, ...(!resumed && { microphoneOn: true }) })
      return { stream: { id: 's', visibility }, connection: connection(), resumed } as never
    },
    // Takes time like the others but isn't logged, so the expected orders of requests don't
    // mention it.
    async details() {
      await wait(20)
      return { microphoneOn: stream.microphoneOn } as never
    },
    // Logs the connection that is given up and hands out the next: "join c1" is answered with c2,
    // if that is the next number.
    async join(_, { connectionId } = {}) {
      await ask('join', ` ${connectionId}`)
      return { stream: {}, playback: { kind: 'webrtc', connection: connection(true) }, onAir: false } as never
    },
    ready: (_, id) => ask('ready', ` ${id}`),
    async heartbeat() {
      await ask('heartbeat')
      // Filtered after the wait, so it tells what arrives when the answer is given and not when it
      // was asked for.
      const publishedSources = (['camera', 'microphone'] as const).filter(each => sources[each])
      return { status: 'live', publishedSources }
    },
    // Answers without a wait. A fault is thrown before anything is changed, so the service keeps
    // its old value, as if it had never heard.
    async setMicrophone(_, on) {
      const fault = faults.microphone?.shift()
      if (fault) throw fault
      said.push(on)
      stream.microphoneOn = on
    },
  } satisfies HostNeeds['service'] as HostNeeds['service']
  const needs: HostNeeds = {
    ...{ service, own, announced },
    // An unused connection is only abandoned, and the stream stays open for a later start. A real
    // end closes it, but only if the request got through: after a fault it is still open.
    async sayEnd({ connectionId, isUnused }) {
      await ask(isUnused ? 'abandon' : 'end', ` ${connectionId}`)
      if (!isUnused) stream.isOpen = false
    },
    makeMedia: phone.makeMedia,
    registerCapture: yieldCapture => coordinator.registerLive(yieldCapture),
    heartbeatInterval: () => 10_000,
    mayPlay: () => true,
    askBeforeEnd: () => () => {},
    hasEnded: () => {},
    tellOfReturn: () => {},
    // Goes into the same log, with an exclamation mark, so that its place among the requests is
    // checked too.
    tell: ({ trouble }) => void asked.push(`${trouble}!`),
  }
  const scene = {
    ...{ phone, own, coordinator, faults, asked, said, sources, stream },
    host: new LiveHost(needs),
    /** Goes on with the stream after its loss. */
    again() {
      // The old host goes before the new one is made. `needs` is the same object, so the phone,
      // the media, what the viewers were told and the service all carry over, and only the attempt
      // is new.
      scene.host.dispose()
      scene.host = new LiveHost(needs)
      scene.host.look(true)
    },
  }
  // Without this the preview isn't seen, and no camera is opened.
  scene.host.look(true)
  return scene
}

type Scene = ReturnType<typeof atTheCamera>

/**
 * Refusals are expected in some tests, so they are caught here and judged by the state. Start,
 * ready and the first heartbeat take 20 ms each, which leaves room within the 200.
 */
const goLive = async ({ host }: Scene) => {
  void host.goLive('Songs', 'public').catch(() => {})
  await pass(200)
}

/**
 * `faults` and `media` are in place before the host goes live, `next` runs after it. `state` needs
 * to match only in the fields it names, `asked` has to match completely.
 */
interface Case {
  readonly faults?: Partial<Record<Request, Fault[]>>
  readonly media?: MediaFault[]
  readonly next?: (scene: Scene) => unknown
  readonly state: Partial<LiveHostState>
  readonly asked: string
}

test('whatever hosts choose while the line is being mended is so when it is back', async () => {
  const scene = atTheCamera()
  const { phone, asked } = scene
  await pass(100)
  await goLive(scene)
  phone.room.lose()
  // Stops as soon as the join is asked for. The 30 ms after it outlast the 20 ms of its answer, so
  // the taps below fall between that answer and being live again.
  while (!asked.includes('join c1')) await pass(10)
  await pass(30)
  expect(scene.host.state.phase).toBe('reconnecting')
  void scene.host.toggleMicrophone()
  void scene.host.flipCamera()
  await pass(2_000)
  expect(scene.host.state).toMatchObject({ phase: 'live', microphoneOn: false })
  expect(phone.room.gets).toEqual({ camera: 'environment', microphone: false })

  // The phone has not given the room up yet.
  phone.room.cut()
  void scene.host.toggleMicrophone()
  await pass(100)
  // The choice shows at once, though the room is cut; the room itself gets it only after `mend`.
  expect(scene.host.state.microphoneOn).toBe(true)
  phone.room.mend()
  await pass(0)
  expect(phone.room.gets).toEqual({ camera: 'environment', microphone: true })
})

test('who goes on with a lost stream sends what they have chosen last, by whichever phone', async () => {
  const scene = atTheCamera()
  const { phone, faults, stream } = scene
  await pass(200)
  await goLive(scene)
  void scene.host.flipCamera()
  void scene.host.toggleMicrophone()
  await pass(100)
  // Loses the stream to another phone and takes it back with a new host. Nothing may be open in
  // between, or the camera would run on behind the ended screen. The refusal is queued anew each
  // time, because a fault is met only once.
  const goOn = async () => {
    faults.join = [refusal('live_elsewhere')]
    phone.room.lose()
    await pass(2_000)
    expect([scene.host.state.phase, phone.open]).toEqual(['ended', []])
    scene.again()
    await pass(200)
    await goLive(scene)
    expect(scene.host.state.phase).toBe('live')
    return phone.room.gets
  }
  // Both choices were made on air by the host that is gone: they outlast it.
  expect(await goOn()).toEqual({ camera: 'environment', microphone: false })
  // Their other phone has turned it on.
  stream.microphoneOn = true
  // This phone had told its last choice, so nothing was owed and the newer word of the service
  // counts.
  expect(await goOn()).toEqual({ camera: 'environment', microphone: true })
  // This one has turned it off, and the service has not heard of it.
  faults.microphone = [new ApiException({})]
  void scene.host.toggleMicrophone()
  await pass(100)
  // The array is filled from left to right: the service's value is read before `goOn` runs. It
  // still says on, yet the phone sends none, because its untold choice counts for more. The
  // service hears of it only after the return, which the last line checks.
  expect([stream.microphoneOn, await goOn()]).toEqual([true, { camera: 'environment', microphone: false }])
  await pass(100)
  expect(stream.microphoneOn).toBe(false)
})

test.each<[string, Case]>([
  ['goes on air', { state: { phase: 'live' }, asked: 'start Songs, ready c1, heartbeat' }],
  [
    'stands before a camera that they may not use',
    { media: ['device'], state: { phase: 'ended', endedBy: new LiveHostTrouble('noCamera') }, asked: '' },
  ],
  [
    'may go on trying after a refusal',
    {
      faults: { start: [refusal('tavo_plus_required')] },
      state: { phase: 'preview' },
      asked: 'start Songs',
    },
  ],
  [
    'waits until the picture has arrived',
    {
      faults: { ready: [refusal('live_media_not_ready')] },
      // Time for a second try: "ready c1" stands twice in the log, for the same connection.
      next: () => pass(3_000),
      state: { phase: 'live' },
      asked: 'start Songs, ready c1, ready c1, heartbeat',
    },
  ],
  [
    'never gets into the room',
    {
      media: Array(50).fill('room'),
      // Far more faults than tries, so it is the host who gives up. "ready" is never asked, but
      // the stream was started and therefore has to be ended.
      next: () => pass(150_000),
      state: { phase: 'ended', endedBy: new LiveHostTrouble('couldNotConnect') },
      asked: 'start Songs, end c1',
    },
  ],
  [
    'loses the line for good',
    {
      // Twenty faults for eleven tries: the host stops before they run out. Since no join succeeds
      // there is no new connection, and each try names c1. The service isn't told of an end, so
      // the stream could still be taken up again.
      next: ({ phone, faults }) => {
        faults.join = Array(20).fill(new ApiException({}))
        phone.room.lose()
        return pass(150_000)
      },
      state: { phase: 'ended', endProgress: 'none', endedBy: new LiveHostTrouble('connectionLost') },
      asked: `start Songs, ready c1, heartbeat${', join c1'.repeat(11)}`,
    },
  ],
  [
    'reads that their microphone is gone',
    {
      // A lost microphone doesn't end the stream: the phase stays live, the state says off, and
      // the host is told.
      next: async ({ phone }) => {
        phone.isRefused = true
        phone.lose('audio')
        await pass(50)
      },
      state: { phase: 'live', microphoneOn: false },
      asked: 'start Songs, ready c1, heartbeat, noMicrophone!',
    },
  ],
  [
    'comes back after a drop, by a new connection',
    {
      next: ({ phone }) => {
        phone.room.lose()
        return pass(2_000)
      },
      state: { phase: 'live' },
      asked: 'start Songs, ready c1, heartbeat, join c1, ready c2, heartbeat',
    },
  ],
  [
    'loses the line again in the moment in which they are back',
    {
      // Lost while "ready c2" is still under way. The next join names c2, the newer connection,
      // and no heartbeat comes between the two.
      next: async ({ phone, asked }) => {
        phone.room.lose()
        while (!asked.includes('ready c2')) await pass(10)
        phone.room.lose()
        await pass(2_000)
      },
      state: { phase: 'live' },
      asked: 'start Songs, ready c1, heartbeat, join c1, ready c2, join c2, ready c3, heartbeat',
    },
  ],
  [
    'comes back when their voice does not arrive',
    {
      // The first heartbeat was sent before the microphone went missing. The second, ten seconds
      // later, lacks it, and so does the third, which follows within about a second. Only then is
      // the connection replaced.
      next: ({ sources }) => {
        sources.microphone = false
        return pass(11_200).then(() => {
          sources.microphone = true
          return pass(2_000)
        })
      },
      state: { phase: 'live' },
      asked: 'start Songs, ready c1, heartbeat, heartbeat, heartbeat, join c1, ready c2, heartbeat',
    },
  ],
  [
    'goes on when their voice arrives a moment later',
    {
      // A second less than in the case above: the voice is back before the third heartbeat is
      // answered, so one miss alone replaces nothing.
      next: ({ sources }) => {
        sources.microphone = false
        return pass(10_200).then(() => {
          sources.microphone = true
          return pass(2_000)
        })
      },
      state: { phase: 'live' },
      asked: 'start Songs, ready c1, heartbeat, heartbeat, heartbeat',
    },
  ],
  [
    'prepares anew when it took too long',
    {
      // Queued once the host is live, so it meets "ready c2". The next join names c1 again, not
      // the refused c2, and is given c3.
      next: ({ phone, faults }) => {
        faults.ready = [refusal('live_preparation_expired')]
        phone.room.lose()
        return pass(5_000)
      },
      state: { phase: 'live' },
      asked: 'start Songs, ready c1, heartbeat, join c1, ready c2, join c1, ready c3, heartbeat',
    },
  ],
  [
    'has moved to another phone',
    {
      // Met by the second heartbeat, after ten seconds. No end is sent, because the stream goes on
      // elsewhere.
      next: ({ faults }) => {
        faults.heartbeat = [refusal('live_elsewhere')]
        return pass(11_000)
      },
      state: { phase: 'ended', endProgress: 'none', endedBy: refusal('live_elsewhere') },
      asked: 'start Songs, ready c1, heartbeat, heartbeat',
    },
  ],
  [
    'hears while reconnecting that it is over',
    {
      // Even a deleted room is first asked about with a join. Its refusal confirms the end, so the
      // host doesn't send one of their own.
      next: ({ phone, faults }) => {
        faults.join = [refusal('stream_ended')]
        phone.room.lose('ROOM_DELETED')
        return pass(2_000)
      },
      state: { phase: 'ended', endProgress: 'confirmed' },
      asked: 'start Songs, ready c1, heartbeat, join c1',
    },
  ],
  [
    'can end it again when the service has refused',
    {
      // The first two calls make one request, which fails. The third is made after the failure and
      // asks again, hence two times "end c1". Both promises get their `catch` at once, or the
      // rejection would go unhandled while time passes.
      next: async ({ host, faults }) => {
        faults.end = [new ApiException({ statusCode: 403 })]
        const end = host.end().catch(() => {})
        void host.end().catch(() => {})
        await pass(100)
        await end
        expect(host.state.endProgress).toBe('failed')
        void host.end()
        await pass(100)
      },
      state: { phase: 'ended', endProgress: 'confirmed' },
      asked: 'start Songs, ready c1, heartbeat, end c1, end c1',
    },
  ],
  [
    'ends it while the line is being mended',
    {
      // By now the join has been answered with c2, which was never used. The stream is ended by
      // c1, and c2 is given back on its own.
      next: async ({ host, phone, asked }) => {
        phone.room.lose()
        while (!asked.includes('join c1')) await pass(10)
        await pass(30)
        void host.end()
      },
      state: { phase: 'ended', endProgress: 'confirmed' },
      asked: 'start Songs, ready c1, heartbeat, join c1, end c1, abandon c2',
    },
  ],
  [
    'takes a call',
    {
      // Awaited only after time has passed: the call gets the camera once the host has let go of
      // it, and on a fake clock waiting at once would never finish.
      next: async ({ coordinator }) => {
        const acquired = coordinator.reserveForCall().acquire()
        await pass(200)
        await acquired
      },
      state: { phase: 'ended', endProgress: 'confirmed' },
      asked: 'start Songs, ready c1, heartbeat, end c1',
    },
  ],
  [
    'leaves',
    {
      // The state stays as it was at that moment, since a disposed host has no screen to tell. The
      // end is sent all the same.
      next: ({ host }) => host.dispose(),
      state: { phase: 'live' },
      asked: 'start Songs, ready c1, heartbeat, end c1',
    },
  ],
])('a host who %s', async (_, { faults = {}, media, next, state, asked }) => {
  const scene = atTheCamera(media)
  Object.assign(scene.faults, faults)
  await pass(200)
  await goLive(scene)
  await next?.(scene)
  await pass(100)
  expect(scene.host.state).toMatchObject(state)
  expect(scene.asked.join(', ')).toBe(asked)
  const { phase } = scene.host.state
  // The camera is open exactly when the host isn't ended and no end was asked for. The second half
  // matters for the host who leaves: their phase still says live, but the camera has to be off.
  expect(scene.phone.open.includes('video')).toBe(phase !== 'ended' && !asked.includes('end'))
})

test('two taps are one stream, and each tap at the microphone is told in its turn', async () => {
  const scene = atTheCamera()
  await pass(200)
  // Not awaited, so the second call inside `goLive` comes while the first is still starting.
  void scene.host.goLive('Songs', 'public')
  await goLive(scene)
  expect(scene.asked.filter(each => each.startsWith('start'))).toHaveLength(1)
  // From on, three taps lead to off, on and off. The phone and the service both have to arrive at
  // the last one.
  for (let i = 0; i < 3; i++) void scene.host.toggleMicrophone()
  await pass(500)
  expect(scene.phone.room.gets.microphone).toBe(scene.host.state.microphoneOn)
  expect(scene.said.at(-1)).toBe(scene.host.state.microphoneOn)
  scene.faults.microphone = [new ApiException({ statusCode: 500 })]
  void scene.host.toggleMicrophone()
  // Long enough for another heartbeat. `said` holds only what was accepted, so this passes only if
  // the choice was told again after its failure.
  await pass(11_000)
  expect(scene.said.at(-1)).toBe(scene.host.state.microphoneOn)
})

test.each<[string, (scene: Scene) => unknown]>([
  ['leaves', ({ host }) => host.dispose()],
  ['takes a call', ({ coordinator }) => coordinator.reserveForCall().acquire()],
])('a host who %s while the service keeps them waiting leaves no camera and no stream', async (_, act) => {
  const scene = atTheCamera()
  // The stream is started at the service but never gets ready, so leaving has to end it although
  // it was never live.
  scene.faults.ready = Array(20).fill(refusal('live_media_not_ready'))
  await pass(200)
  await goLive(scene)
  await pass(30_000)
  void act(scene)
  await pass(100)
  expect(scene.phone.open).toEqual([])
  expect(scene.asked.at(-1)).toBe('end c1')
})

test('nobody is filmed who does not see the preview, also when a start fails behind another page', async () => {
  const scene = atTheCamera()
  const { host, faults, coordinator } = scene
  // Reads the phase and whether anything on the phone is open, as one pair.
  const isFilmed = () => [host.state.phase, scene.phone.open.length > 0]
  await pass(200)
  host.look(false)
  await pass(50)
  expect(isFilmed()).toEqual(['opening', false])
  // Somebody else may use the camera meanwhile.
  const guest = coordinator.registerLive(async () => {})
  guest.activate()
  guest.deactivate()

  host.look(true)
  await pass(100)
  expect(isFilmed()).toEqual(['preview', true])
  // To leave while the camera turns is no failure.
  const turning = host.flipCamera()
  host.look(false)
  await expect(turning).resolves.toBeUndefined()
  await pass(50)
  expect(isFilmed()).toEqual(['opening', false])
  host.look(true)
  await pass(100)
  faults.start = [refusal('tavo_plus_required')]
  void host.goLive('Songs', 'public').catch(() => {})
  // Hidden while the start is still under way: the camera stays on, as the stream may be about to
  // begin. When the refusal comes, the host falls back to the unseen preview and the camera
  // closes.
  host.look(false)
  expect(isFilmed()).toEqual(['starting', true])
  await pass(100)
  expect(isFilmed()).toEqual(['opening', false])
})

test('a host who is back before their camera stays in the room, and is heard all the time', async () => {
  const scene = atTheCamera()
  await pass(200)
  await goLive(scene)
  const { phone, host } = scene
  phone.lose('video')
  host.returned()
  // Looks every 10 ms for a second, beginning at the moment of the return, so that a short silence
  // during the repair is noticed as well.
  for (let i = 0; i < 100; i++) {
    expect(phone.room.gets.microphone).toBe(true)
    await pass(10)
  }
  // One room in all: the camera was put back into it, and nobody had to join again.
  expect([phone.rooms.length, phone.room.gets.camera]).toEqual([1, 'user'])
})

test('whoever talks on the phone has no camera for a stream', async () => {
  const scene = atTheCamera()
  await pass(200)
  // Reserving is enough: the call doesn't have to hold the camera yet for the stream to be
  // refused.
  scene.coordinator.reserveForCall()
  await expect(scene.host.goLive('Songs', 'public')).rejects.toThrow(CaptureBusy)
})

test('whatever happens in whatever order: on air is what was chosen last, and nothing is left in the end', async () => {
  // `facing` is the test's own idea of which camera should be on air, to be compared with what the
  // room gets.
  type Played = Scene & { facing: 'user' | 'environment'; isTurning: boolean }
  const acts = {
    wait: () => {},
    live: ({ host }) => void host.goLive('Songs', 'public').catch(() => {}),
    end: ({ host }) => void host.end().catch(() => {}),
    drop: ({ phone }) => phone.room?.lose(),
    cut: ({ phone }) => phone.room?.cut(),
    mend: ({ phone }) => phone.room?.mend(),
    mute: ({ host }) => void host.toggleMicrophone().catch(() => {}),
    flip(scene) {
      // A turn is tried only where its result can be foretold: one at a time, and with the camera
      // on.
      if (scene.isTurning || !scene.own.cameraOn) return
      scene.isTurning = true
      // Counted only when the host reports success. After a failure the camera is expected to face
      // as before.
      const turned = () => {
        scene.facing = scene.facing === 'user' ? 'environment' : 'user'
      }
      void scene.host
        .flipCamera()
        .then(turned, () => {})
        .then(() => {
          scene.isTurning = false
        })
    },
    call: ({ coordinator }) => {
      // The call ends half a second after it began, whether or not it got the camera, so later
      // steps can find it free again.
      const call = coordinator.reserveForCall()
      void call.acquire().catch(() => {})
      void wait(500).then(() => call.release(async () => {}))
    },
    over: ({ host }) => void host.confirmEnd(),
    back: ({ host }) => host.returned(),
    cover: ({ host }) => host.look(false),
    uncover: ({ host }) => host.look(true),
    elsewhere: ({ faults }) => void (faults.heartbeat = [refusal('live_elsewhere')]),
    // Going on is offered only after an end; in other phases this act does nothing.
    again: scene => {
      if (scene.host.state.phase === 'ended') scene.again()
    },
  } satisfies Record<string, (scene: Played) => void>
  // The waits are set against the 20 ms of a request: 0 puts two acts into the same instant, 15
  // falls in the middle of one, 40 and 70 after one or more, and the long ones let a stream settle
  // or a retry come round.
  const act = fc.tuple(
    fc.constantFrom(...(Object.keys(acts) as (keyof typeof acts)[])),
    fc.constantFrom(0, 15, 40, 70, 500, 3_000),
  )
  // Three of the five choices are no fault, so that many runs get far enough to be on air.
  const fault = fc.constantFrom(undefined, undefined, undefined, 'room' as const, 'device' as const)
  await fc.assert(
    fc.asyncProperty(fc.array(fault), fc.array(act, { maxLength: 25 }), async (faults, steps) => {
      const scene: Played = Object.assign(atTheCamera(faults), { facing: 'user' as const, isTurning: false })
      for (const [name, time] of steps) {
        acts[name](scene)
        await pass(time)
      }
      // A line left cut would keep the room from getting the last choices, so it is mended and
      // given time before anything is compared.
      scene.phone.room?.mend()
      await pass(200)
      const { phase, microphoneOn } = scene.host.state
      // Only a live and an ended host are judged here; in the phases between, the phone may
      // rightly be halfway.
      if (phase === 'live') {
        expect(scene.phone.room.gets).toEqual({ camera: scene.facing, microphone: microphoneOn })
        // The service has to agree as well, not only the room.
        expect(scene.stream.microphoneOn).toBe(microphoneOn)
      }
      if (phase === 'ended') expect(scene.phone.open).toEqual([])
      scene.host.dispose()
      // Longer than the tries to reconnect go on, so whatever still runs after this would run
      // forever.
      await pass(200_000)
      expect(scene.phone.left).toEqual([])
      // Also keeps the runs apart: they share one fake clock, and a timer left by one would fire
      // in the next.
      expect(vi.getTimerCount()).toBe(0)
    }),
    { numRuns: 300 },
  )
})
