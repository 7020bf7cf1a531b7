import { createSocket, type RemoteInfo, type Socket } from 'node:dgram'
import { once } from 'node:events'
import { networkInterfaces } from 'node:os'
import { type RTCCertificate, RTCDtlsTransport } from 'werift'
import type { MediaPeer } from './media_peer'
import { answerCheck, isStun, readCheck } from './stun'

const bufferSize = 4 * 2 ** 20

/** The one UDP port through which the media of everybody comes and goes. */
export class MediaPort {
  readonly #byName = new Map<string, MediaPeer>()
  readonly #byAddress = new Map<string, MediaPeer>()

  private constructor(
    private readonly socket: Socket,
    readonly certificate: RTCCertificate,
  ) {
    socket.on('message', (data, from) => this.#receive(data, from))
  }

  static async open(): Promise<MediaPort> {
    const certificate = await RTCDtlsTransport.SetupCertificate()
    const socket = createSocket({ type: 'udp4', recvBufferSize: bufferSize, sendBufferSize: bufferSize })
    socket.bind()
    await once(socket, 'listening')
    return new MediaPort(socket, certificate)
  }

  /**
   * All by which this machine is reached: phones need one of its network, and Firefox takes no media from a loopback
   * address.
   */
  get addresses(): string[] {
    const all = Object.values(networkInterfaces()).flatMap(each => each ?? [])
    return all.filter(each => each.family === 'IPv4').map(each => each.address)
  }

  get port() {
    return this.socket.address().port
  }

  get fingerprint(): string {
    return this.certificate.getFingerprints()[0]!.value
  }

  close() {
    this.socket.close()
  }

  send(data: Buffer, to: RemoteInfo) {
    // An error only means that the receiver is gone, and nobody can be told so.
    this.socket.send(data, to.port, to.address, () => {})
  }

  know(name: string, peer: MediaPeer) {
    this.#byName.set(name, peer)
  }

  forget(peer: MediaPeer) {
    for (const map of [this.#byName, this.#byAddress])
      for (const [key, value] of map) if (value === peer) map.delete(key)
  }

  #receive(data: Buffer, from: RemoteInfo) {
    const address = `${from.address}:${from.port}`
    if (!isStun(data)) return this.#byAddress.get(address)?.receive(data)
    const check = readCheck(data)
    const peer = check && this.#byName.get(check.name)
    if (!peer || peer.pass.loses()) return
    this.#byAddress.set(address, peer)
    if (check.isChosen || !peer.remote) peer.remote = from
    this.send(answerCheck(data, from, peer.ice.password), from)
  }
}
