// Both functions run in the page.

type Outlet = AudioDestinationNode | MediaStreamAudioDestinationNode
type Metered = typeof window & { meters: Map<Outlet, AnalyserNode> }
type Connect = (this: AudioNode, to: AudioNode, ...channels: number[]) => AudioNode

/** From now on all that leaves a context, for the loudspeaker or for a stream, passes a meter as well. */
export function meterSound(): void {
  const meters: Metered['meters'] = new Map()
  const connect = AudioNode.prototype.connect as Connect
  const connectMetered: Connect = function (to, ...channels) {
    if (to instanceof AudioDestinationNode || to instanceof MediaStreamAudioDestinationNode) {
      const meter = meters.get(to) ?? new AnalyserNode(this.context, { fftSize: 32_768 })
      meters.set(to, meter)
      connect.call(this, meter)
    }
    return connect.call(this, to, ...channels)
  }
  Object.assign(AudioNode.prototype, { connect: connectMetered })
  Object.assign(window, { meters })
}

/** How loud the last second was, by what a context plays itself and by streams whose element plays on. */
export async function loudness(): Promise<number> {
  const elements = Array.from(document.querySelectorAll('audio'))
  const before = elements.map(({ currentTime }) => currentTime)
  await new Promise((resolve) => setTimeout(resolve, 500))
  const played = elements
    .filter((it, index) => !it.paused && !it.muted && it.currentTime > Number(before[index]))
    .flatMap(({ srcObject }) => (srcObject instanceof MediaStream ? srcObject.getTracks() : []))

  let loudest = 0
  for (const [outlet, meter] of (window as Metered).meters) {
    const isHeard =
      outlet instanceof AudioDestinationNode ||
      outlet.stream.getTracks().some(({ id }) => played.some((track) => track.id === id))
    const samples = new Float32Array(meter.fftSize)
    if (isHeard) meter.getFloatTimeDomainData(samples)
    for (const sample of samples) loudest = Math.max(loudest, Math.abs(sample))
  }
  return loudest
}
