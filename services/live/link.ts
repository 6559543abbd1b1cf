export interface LinkListeners {
  /** Gets each packet of sound or picture, decrypted. */
  onRtp(packet: Buffer): void
  /** The browser wants a key frame. */
  onPictureLoss(): void
  /** The browser has closed its side. */
  onClose(): void
  /** While this holds, the network is gone: nothing arrives, and nothing leaves. */
  isCut(): boolean
}

/** One WebRTC connection with a browser. */
export interface Link {
  ufrag: string
  password: string
  /** Of the certificate, by SHA-256. */
  fingerprint: string
  candidates: object[]
  sendRtp(packet: Buffer): void
  requestKeyFrame(ssrc: number): void
  close(): void
}

/** For a client in the same process, which has no browser. */
const LINK_TO_NOWHERE: Link = {
  ufrag: 'none',
  password: 'none',
  fingerprint: '00',
  candidates: [],
  sendRtp() {},
  requestKeyFrame() {},
  close() {},
}

export async function openLink(listeners: LinkListeners, hosts: string[] | null): Promise<Link> {
  if (!hosts) return LINK_TO_NOWHERE
  // Its library takes up to a second to load, and most labs never see a call.
  const { openWebRtcLink } = await import('./webrtc-link.ts')
  return openWebRtcLink(listeners, hosts)
}
