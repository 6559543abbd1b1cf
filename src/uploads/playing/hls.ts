import type Hls from 'hls.js'

export const HLS_TYPE = 'application/vnd.apple.mpegurl'
const HLS_TYPES = [HLS_TYPE, 'application/x-mpegurl']

const isPlaylist = (name: string) => /\.m3u8$/i.test(name.replace(/[?#].*$/s, ''))

export function isHlsSource(address: string, mime?: string | null, fileName?: string | null) {
  return (
    HLS_TYPES.includes((mime ?? '').toLowerCase()) ||
    isPlaylist(address) ||
    isPlaylist(fileName ?? '')
  )
}

/** What is used of the library. */
export type HlsLibrary = Pick<typeof Hls, 'isSupported' | 'Events'> & {
  new (): Pick<Hls, 'on' | 'loadSource' | 'attachMedia' | 'destroy'>
}

interface HlsListener {
  /** The stream broke off; another address may help. */
  onError: () => void
  /** Nothing on this device can play it. */
  onUnsupported: () => void
}

const loadHls = (): Promise<HlsLibrary> => import('hls.js').then((library) => library.default)

/** Plays a stream in an element that cannot do it alone, until the returned function is called. */
export function attachHls(
  video: HTMLVideoElement,
  address: string,
  { onError, onUnsupported }: HlsListener,
  loadLibrary = loadHls,
): () => void {
  let isWanted = true
  let stream: InstanceType<HlsLibrary> | undefined

  const start = (Library: HlsLibrary) => {
    if (!isWanted) return
    if (!Library.isSupported()) {
      onUnsupported()
      return
    }
    stream = new Library()
    stream.on(Library.Events.ERROR, (_event, { fatal }) => {
      if (fatal && isWanted) onError()
    })
    stream.loadSource(address)
    stream.attachMedia(video)
  }
  loadLibrary()
    .then(start)
    .catch(() => {
      if (isWanted) onUnsupported()
    })
  return () => {
    isWanted = false
    stream?.destroy()
  }
}
