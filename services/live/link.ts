import type { Link, LinkListeners } from './webrtc-link.ts'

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
