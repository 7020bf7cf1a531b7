/** What a device that is open gives. */
export class FakeTrack extends EventTarget {
  enabled = true
  readyState = 'live'

  constructor(
    readonly kind: 'audio' | 'video',
    private readonly facingMode?: string,
  ) {
    super()
  }

  readonly stop = () => {
    this.readyState = 'ended'
  }

  /** The device ends by itself: somebody has pulled the plug. */
  lose() {
    this.readyState = 'ended'
    this.dispatchEvent(new Event('ended'))
  }

  getSettings() {
    return { facingMode: this.facingMode }
  }

  getConstraints() {
    return {}
  }

  get asTrack() {
    return this as unknown as MediaStreamTrack
  }
}
