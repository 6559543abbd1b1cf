/*
 * Stands in for the browser's capture devices and for the mediasoup client, without media or
 * network. Tracks made by the devices enter one shared list, so a test can ask at any time what is
 * still open, clones included. The library hands out transports that pass connect and produce
 * requests to their listeners as events and wait for the callbacks. One shared `isCut` flag
 * decides whether a newly connecting transport gets as far as `connected`.
 */
import { EventEmitter } from 'node:events'
import type { types } from 'mediasoup-client'

let count = 0

export class FakeTrack extends EventTarget {
  enabled = true
  readyState: MediaStreamTrackState = 'live'
  readonly kind: string
  /** The device, "screen", or for somebody else's track its producer. */
  readonly label: string
  /**
   * The list that a track shares with its clones. Device tracks get the list of their devices; a
   * track made without one, such as a consumer's, starts its own and never counts as an open
   * device.
   */
  private readonly family: FakeTrack[]

  constructor(kind: string, label: string, family: FakeTrack[] = []) {
    super()
    this.kind = kind
    this.label = label
    this.family = family
    family.push(this)
  }

  /**
   * The clone enters the same family and takes over the present state, but lives on its own:
   * stopping the original leaves the clone live, and the device open.
   */
  clone(): FakeTrack {
    const { kind, label, family, enabled, readyState } = this
    return Object.assign(new FakeTrack(kind, label, family), { enabled, readyState })
  }

  getSettings = () => ({ deviceId: this.label })

  /**
   * Fires no `ended` event, as in browsers, where only an end from outside does; `unplug` sends
   * the event itself.
   */
  stop(): void {
    this.readyState = 'ended'
  }
}

export class FakeStream {
  readonly id = `stream-${++count}`
  private readonly tracks: Set<FakeTrack>

  constructor(tracks: FakeTrack[] = []) {
    this.tracks = new Set(tracks)
  }

  getTracks = () => [...this.tracks]
  getAudioTracks = () => this.getTracks().filter(({ kind }) => kind === 'audio')
  getVideoTracks = () => this.getTracks().filter(({ kind }) => kind === 'video')
  addTrack = (track: FakeTrack) => this.tracks.add(track)
  removeTrack = (track: FakeTrack) => this.tracks.delete(track)
}

/** Camera, microphone and screen. While `isAsking`, each capture waits behind a prompt. */
export function createFakeDevices() {
  const tracks: FakeTrack[] = []

  function open(wanted: [kind: string, label: string][]): Promise<MediaStream> {
    return new Promise((resolve, reject) => {
      const answer = (isAllowed: boolean) => {
        // The error that browsers give for a refused permission, so callers can tell it by its
        // name.
        if (!isAllowed) return reject(new DOMException('Denied', 'NotAllowedError'))
        const stream = new FakeStream(wanted.map((it) => new FakeTrack(...it, tracks)))
        resolve(stream as unknown as MediaStream)
      }
      if (devices.isAsking) devices.prompts.push(answer)
      else answer(true)
    })
  }

  const devices = {
    isAsking: false,
    prompts: [] as ((isAllowed: boolean) => void)[],
    answerAll(isAllowed: boolean): void {
      // The queue is emptied before the first answer, so a prompt that comes up later waits for
      // its own.
      for (const answer of devices.prompts.splice(0)) answer(isAllowed)
    },
    live: () => tracks.filter(({ readyState }) => readyState === 'live'),
    /** A cable is pulled, or a permission taken back. */
    unplug(label: string): void {
      // Collected first, because `live()` no longer finds a stopped track. All are stopped before
      // the first event, so a listener sees none of them still live.
      const lost = devices.live().filter((track) => track.label === label)
      for (const track of lost) track.stop()
      for (const track of lost) track.dispatchEvent(new Event('ended'))
    },
    getUserMedia: (constraints: MediaStreamConstraints) =>
      open(
        (['audio', 'video'] as const)
          .filter((kind) => constraints[kind])
          .map((kind) => {
            // The label is the device asked for, or else the kind: `true` gives `audio`, and both
            // `{ deviceId: 'usb' }` and `{ deviceId: { exact: 'usb' } }` give `usb`.
            const { deviceId } = Object(constraints[kind])
            return [kind, deviceId?.exact ?? deviceId ?? kind]
          }),
      ),
    getDisplayMedia: () => open([['video', 'screen']]),
  }
  return devices
}

interface FakeProducer {
  id: string
  track: FakeTrack
  appData: types.AppData
}

/** A transport with the library's habits: it connects at first use, and by default handles the tracks. */
class FakeTransport extends EventEmitter {
  readonly producers = new Set<FakeProducer>()
  readonly consumers = new Set<{ producerId: string }>()
  readonly options: types.TransportOptions
  readonly direction: string
  readonly id: string
  closed = false
  /**
   * Null until the first produce or consume; until then `report` stays silent.
   */
  private connection: Promise<unknown> | null = null
  private readonly library: { isCut: boolean }

  constructor(direction: string, options: types.TransportOptions, library: { isCut: boolean }) {
    super()
    this.direction = direction
    this.options = options
    this.id = options.id
    this.library = library
  }

  report(state: RTCPeerConnectionState): void {
    if (this.connection) this.emit('connectionstatechange', state)
  }

  /**
   * Listeners get the fields, then a callback for success and one for failure. A transport closed
   * during the wait rejects even if the answer came; with no answer at all the promise stays
   * pending.
   */
  private async ask<Answer>(event: string, fields: object): Promise<Answer> {
    if (this.closed) throw new Error('closed')
    const answer = await new Promise<Answer>((...ends) => this.emit(event, fields, ...ends))
    if (this.closed) throw new Error('closed')
    return answer
  }

  private connect(): Promise<unknown> {
    // Produce and consume calls share this one attempt, so `connect` is emitted once. A failed
    // attempt is kept too, and later calls fail with it.
    this.connection ??= this.ask('connect', { dtlsParameters: {} }).then(() => {
      this.report('connecting')
      if (!this.library.isCut) this.report('connected')
    })
    return this.connection
  }

  async produce({ appData = {}, disableTrackOnPause = true, ...options }: types.ProducerOptions) {
    const track = options.track as unknown as FakeTrack
    await this.connect()
    const { id } = await this.ask<{ id: string }>('produce', { kind: track.kind, appData })
    const producer = {
      id,
      track,
      appData,
      close: () => {
        this.producers.delete(producer)
        // Reads the producer's present track, so after `replaceTrack` the new one is stopped, not
        // the one it began with. With `stopTracks: false` the caller keeps the track.
        if (options.stopTracks ?? true) producer.track.stop()
      },
      async replaceTrack(next: { track: FakeTrack }) {
        producer.track = next.track
        // By default a replacement is switched on, even if the caller had disabled it to stay
        // muted.
        if (disableTrackOnPause) next.track.enabled = true
      },
    }
    this.producers.add(producer)
    return producer
  }

  async consume({ producerId, kind }: types.ConsumerOptions) {
    await this.connect()
    const close = () => void this.consumers.delete(consumer)
    // The remote track is labelled with its producer, which lets a test tell whose sound is
    // played.
    const consumer = { producerId, track: new FakeTrack(kind, producerId), on() {}, close }
    this.consumers.add(consumer)
    return consumer
  }

  close(): void {
    // The producers stay in their set, but `library.producers()` passes over closed transports.
    this.closed = true
  }
}

export function createFakeLibrary() {
  const transports: FakeTransport[] = []
  const make = (direction: string) => (options: types.TransportOptions) => {
    const transport = new FakeTransport(direction, options, library)
    transports.push(transport)
    return transport
  }
  const device = {
    async load() {},
    createSendTransport: make('send'),
    createRecvTransport: make('recv'),
  }
  const library = {
    isCut: false,
    createDevice: async () => device as unknown as types.Device,
    open: () => transports.filter(({ closed }) => !closed),
    producers: (): FakeProducer[] => library.open().flatMap(({ producers }) => [...producers]),
    /** Changes the state of every transport that has begun to connect. */
    report(state: RTCPeerConnectionState): void {
      // Any state but `connected` also holds for transports that connect later: after `failed` a
      // new one reports `connecting` and stays there.
      library.isCut = state !== 'connected'
      for (const transport of library.open()) transport.report(state)
    },
  }
  return library
}
