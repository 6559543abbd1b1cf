export const TRACK_KINDS = ['audio', 'video'] as const

export type TrackKind = (typeof TRACK_KINDS)[number]

export const trackOf = (stream: MediaStream | null, kind: TrackKind) =>
  stream?.getTracks().find((track) => track.kind === kind)

/** A track stays in its stream when its device is unplugged or its permission taken back. */
export function liveTrackOf(stream: MediaStream | null, kind: TrackKind) {
  const track = trackOf(stream, kind)
  return track?.readyState === 'live' ? track : undefined
}

export function stopTracks(stream: MediaStream): void {
  for (const track of stream.getTracks()) track.stop()
}
