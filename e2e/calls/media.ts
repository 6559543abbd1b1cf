import { expect, type Page } from '@playwright/test'
import { findChromium } from '../../scripts/browsers.mjs'
import { FAKE_DEVICES, QUIET } from '../shared/browser-flags.ts'

/** The fake microphone beeps at least once a second: so long a silence is no pause between beeps. */
const SILENCE_MS = 2000
/** One beep brings more than this, and a muted microphone far less in all its time. */
const AUDIBLE_ENERGY = 0.0005
const MOVING_FRAMES = 3
const OFTEN = { intervals: [100] }

/**
 * For `test.use` at the top of a file: permissions read "prompt", so explainers show, and a capture
 * fails until the context's `grantPermissions`.
 */
export const NOTHING_GRANTED = {
  launchOptions: { executablePath: findChromium(), args: [...QUIET, ...FAKE_DEVICES] },
}

interface Noted {
  connections: RTCPeerConnection[]
  tracks: MediaStreamTrack[]
}

type Watched = typeof window & { noted: Noted }

/** Notes every peer connection, and every captured track and its clones. Call it before `goto`. */
export async function watchMedia(page: Page): Promise<void> {
  await page.addInitScript(() => {
    const devices = navigator.mediaDevices
    if (!devices) return
    const noted: Noted = { connections: [], tracks: [] }
    Object.assign(window, { noted })

    window.RTCPeerConnection = class extends RTCPeerConnection {
      constructor(configuration?: RTCConfiguration) {
        super(configuration)
        noted.connections.push(this)
      }
    }

    for (const name of ['getUserMedia', 'getDisplayMedia'] as const) {
      const capture = devices[name].bind(devices)
      devices[name] = async (constraints?: MediaStreamConstraints) => {
        const stream = await capture(constraints)
        noted.tracks.push(...stream.getTracks())
        return stream
      }
    }

    const cloneTrack = MediaStreamTrack.prototype.clone
    MediaStreamTrack.prototype.clone = function () {
      const clone = cloneTrack.call(this)
      if (noted.tracks.includes(this)) noted.tracks.push(clone)
      return clone
    }
    // The browser's own does not pass through the method above.
    MediaStream.prototype.clone = function () {
      return new MediaStream(this.getTracks().map((track) => track.clone()))
    }
  })
}

/** One stream that reaches a page, with the browser's totals. */
export interface Arriving {
  ssrc: number
  /** The sender's user id. */
  from?: string
  kind: 'audio' | 'video'
  /** The browser's time of these figures, in milliseconds. */
  at: number
  packets: number
  /** It rises only while an element plays the sound. */
  energy: number
  frames: number
}

/** What arrives over the page's open connections: from one user id, or from anybody. */
export async function arriving(page: Page, kind: Arriving['kind'], from?: string) {
  const streams = await page.evaluate(async () => {
    const found: Arriving[] = []
    for (const connection of (window as Watched).noted.connections) {
      if (connection.signalingState === 'closed') continue
      const offer = connection.remoteDescription?.sdp ?? ''
      const report = await connection.getStats().catch(() => undefined)
      report?.forEach((stats) => {
        if (stats.type !== 'inbound-rtp') return
        found.push({
          ssrc: stats.ssrc,
          from: offer.match(new RegExp(`a=ssrc:${stats.ssrc} cname:(\\S+)`))?.[1],
          kind: stats.kind,
          at: stats.timestamp,
          packets: stats.packetsReceived ?? 0,
          energy: stats.totalAudioEnergy ?? 0,
          frames: stats.framesDecoded ?? 0,
        })
      })
    }
    return found
  })
  return streams.filter((each) => each.kind === kind && (!from || each.from === from))
}

type Figure = 'packets' | 'energy' | 'frames'

/** Stream by stream, since one that ends takes its totals along. */
const gains = (before: Arriving[], now: Arriving[], figure: Figure) =>
  now.map((each) => each[figure] - (before.find(({ ssrc }) => ssrc === each.ssrc)?.[figure] ?? 0))

const FIGURES = {
  sound: { kind: 'audio', figure: 'energy', least: AUDIBLE_ENERGY },
  packets: { kind: 'audio', figure: 'packets', least: 1 },
  pictures: { kind: 'video', figure: 'frames', least: MOVING_FRAMES },
} as const

interface Wait {
  /** A user id; anybody when absent. */
  from?: string
  /** In how many streams at once, such as a camera and a screen. */
  streams?: number
  timeout?: number
}

async function rises(page: Page, what: keyof typeof FIGURES, { from, streams = 1, timeout }: Wait) {
  const { kind, figure, least } = FIGURES[what]
  const before = await arriving(page, kind, from)
  const rising = async () =>
    gains(before, await arriving(page, kind, from), figure).filter((gain) => gain >= least).length
  await expect
    .poll(rising, { ...OFTEN, timeout, message: `streams that bring ${what}` })
    .toBeGreaterThanOrEqual(streams)
}

/** What was on its way may still arrive: the quiet is counted from the last rise. */
async function staysFlat(page: Page, what: keyof typeof FIGURES, { from, timeout }: Wait) {
  const { kind, figure, least } = FIGURES[what]
  let before: Arriving[] = []
  const quietMs = async () => {
    const now = await arriving(page, kind, from)
    if (!before[0] || gains(before, now, figure).some((gain) => gain >= least)) before = now
    return (now[0]?.at ?? 0) - (before[0]?.at ?? 0)
  }
  await expect
    .poll(quietMs, { ...OFTEN, timeout, message: `milliseconds of a stream without ${what}` })
    .toBeGreaterThanOrEqual(SILENCE_MS)
}

/** New sound is played from now on. */
export const hears = (page: Page, wait: Wait = {}) => rises(page, 'sound', wait)
/** Packets of sound arrive from now on, loud or not. */
export const getsPackets = (page: Page, wait: Wait = {}) => rises(page, 'packets', wait)
/** New pictures are decoded from now on. */
export const sees = (page: Page, wait: Wait = {}) => rises(page, 'pictures', wait)
/** The stream is there, and silent. It fails without one, as a call that never connected would pass. */
export const hearsNothing = (page: Page, wait: Wait = {}) => staysFlat(page, 'sound', wait)
/** The stream is there, and stands still. A camera that is only switched off still sends black. */
export const seesNothing = (page: Page, wait: Wait = {}) => staysFlat(page, 'pictures', wait)

/** What the page holds at this moment. */
export function heldMedia(page: Page) {
  return page.evaluate(() => {
    const { connections, tracks } = (window as Watched).noted
    return {
      connections: connections.filter(({ signalingState }) => signalingState !== 'closed').length,
      tracks: tracks
        .filter(({ readyState }) => readyState === 'live')
        .map(({ kind, label, enabled }) => ({ kind, label, enabled })),
    }
  })
}

/** No connection is open, and no microphone, camera or screen is captured. */
export const holdsNoMedia = (page: Page) =>
  expect.poll(() => heldMedia(page), OFTEN).toEqual({ connections: 0, tracks: [] })

/** What the browser's own bar does to a shared screen. */
export function stopSharingFromBrowser(page: Page): Promise<void> {
  return page.evaluate(() => {
    for (const track of (window as Watched).noted.tracks) {
      if (track.readyState !== 'live' || !('displaySurface' in track.getSettings())) continue
      track.stop()
      track.dispatchEvent(new Event('ended'))
    }
  })
}
