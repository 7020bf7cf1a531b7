/*
 * Carries encrypted media between the shared UDP port and one client. Datagrams enter through
 * receive, which sorts them into DTLS, RTCP and RTP; the DTLS handshake yields the SRTP keys, and
 * from then on opened packets go to the hears callbacks, while sendRtp and sendRtcp seal outgoing
 * ones. DTLS, which also carries the data channels, and media share one private send, so lost
 * packets and a missing remote address affect both alike.
 */
import { randomBytes } from 'node:crypto'
import type { RemoteInfo } from 'node:dgram'
import { DtlsServer, Event, RTCSctpTransport } from 'werift'
import type { MediaPort } from './media_port'
import type { Pass } from './pass'
import { headerLengthOf } from './rtp'
import { SrtpKeys } from './srtp'

const aes128Gcm = 7
const sctpPort = 5000

export interface IceCredentials {
  readonly name: string
  readonly password: string
}

interface Hears {
  rtp(packet: Buffer): void
  rtcp(packet: Buffer): void
  connected(): void
}

/** What carries packets to a client. */
export interface Wire {
  readonly isConnected: boolean
  sendRtp(packet: Buffer): void
  sendRtcp(packet: Buffer): void
}

/** The sealed way between this side and one client. */
export class MediaPeer implements Wire {
  ice: IceCredentials
  /** Where the client wants to be reached. */
  remote: RemoteInfo | undefined
  /** Nothing in Tavo needs data channels, but the client opens some and waits for them. */
  readonly #channels = new RTCSctpTransport(sctpPort)
  /**
   * Both keys stay undefined until the handshake is done; until then media is dropped in either
   * direction.
   */
  #incoming: SrtpKeys | undefined
  #outgoing: SrtpKeys | undefined
  /**
   * Does nothing until the DTLS server hands over its handler through the onData setter below.
   */
  #receiveDtls: (data: Buffer) => void = () => {}

  constructor(
    private readonly port: MediaPort,
    readonly pass: Pass,
    private readonly hears: Hears,
  ) {
    this.ice = this.#newCredentials()
    const { certPem, privateKey, signatureHash } = port.certificate
    // An arrow function, because inside the setter below "this" is the transport object and not
    // this peer.
    const hearDtls = (handler: (data: Buffer) => void) => {
      this.#receiveDtls = handler
    }
    const dtls = new DtlsServer({
      cert: certPem,
      key: privateKey,
      signatureHash,
      srtpProfiles: [aes128Gcm],
      extendedMasterSecret: true,
      certificateRequest: true,
      transport: {
        type: 'udp',
        closed: false,
        address: {} as never,
        set onData(handler: (data: Buffer) => void) {
          hearDtls(handler)
        },
        send: async (data: Buffer) => this.#send(data),
        // The UDP port belongs to all peers, so the end of one DTLS session must not close it.
        close: async () => {},
      } as never,
    })
    // Stands in for the transport that the SCTP code expects: it sends through DTLS and hears what
    // DTLS has decrypted.
    this.#channels.setDtlsTransport({
      iceTransport: { role: 'controlled' },
      onStateChange: new Event(),
      sendData: (data: Buffer) => dtls.send(data),
      set dataReceiver(handler: (data: Buffer) => void) {
        dtls.onData.subscribe(handler)
      },
    } as never)
    void this.#channels.start(sctpPort)
    dtls.onConnect.subscribe(() => {
      // 16 bytes of key and 12 of salt are the sizes of AES-128-GCM, the one SRTP profile offered
      // above. The remote pair opens what comes in, the local pair seals what goes out.
      const { remoteKey, remoteSalt, localKey, localSalt } = dtls.extractSessionKeys(16, 12)
      this.#incoming = new SrtpKeys(remoteKey, remoteSalt)
      this.#outgoing = new SrtpKeys(localKey, localSalt)
      hears.connected()
    })
  }

  #newCredentials(): IceCredentials {
    const ice = { name: randomBytes(6).toString('hex'), password: randomBytes(16).toString('hex') }
    // Makes the new name known to the port together with this peer; a restart does so again while
    // the DTLS session and its keys stay.
    this.port.know(ice.name, this)
    return ice
  }

  /** The client looks for a new way to the same session. */
  restartIce() {
    this.ice = this.#newCredentials()
  }

  get isConnected() {
    return this.#outgoing !== undefined
  }

  sendRtp(packet: Buffer) {
    // The header length is fixed at 12 bytes, so packets given to this method must have neither
    // extensions nor contributing sources.
    if (this.#outgoing) this.#send(this.#outgoing.sealRtp(packet, 12))
  }

  sendRtcp(packet: Buffer) {
    if (this.#outgoing) this.#send(this.#outgoing.sealRtcp(packet))
  }

  #send(data: Buffer) {
    // Without an address the data is dropped, not queued; close relies on this to fall silent.
    if (this.remote && !this.pass.loses()) this.port.send(data, this.remote)
  }

  close() {
    this.port.forget(this)
    // Silent first: the client would log errors about channels that end before it has left.
    this.remote = undefined
    void this.#channels.stop()
  }

  receive(data: Buffer) {
    if (this.pass.loses()) return
    const kind = data[0]!
    // DTLS records begin with a byte from 20 to 63, RTP and RTCP with one from 128 to 191, so the
    // first byte tells them apart on the one port.
    if (kind > 19 && kind < 64) return this.#receiveDtls(data)
    // The second byte is the packet type in RTCP, such as 200 for a sender report. In RTP it is
    // the marker bit and payload type: type 96 gives 96, or 224 with the marker, and both lie
    // outside this range.
    const isRtcp = data[1]! >= 192 && data[1]! <= 223
    const packet = this.#open(data, isRtcp)
    if (packet) this.hears[isRtcp ? 'rtcp' : 'rtp'](packet)
  }

  #open(data: Buffer, isRtcp: boolean): Buffer | undefined {
    try {
      return isRtcp ? this.#incoming?.openRtcp(data) : this.#incoming?.openRtp(data, headerLengthOf(data))
    } catch {
      // Damaged, or of an earlier session at the same port.
      return undefined
    }
  }
}
