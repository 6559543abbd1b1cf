import { expect, type Page } from '@playwright/test'
import { findChromium } from '../../scripts/browsers.mjs'
import { FAKE_DEVICES, LEAN, QUIET } from '../shared/browser-flags.ts'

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
  launchOptions: { executablePath: findChromium(), args: [...QUIET, ...LEAN, ...FAKE_DEVICES] },
}

interface Noted {
  connections: RTCPeerConnection[]
  tracks: MediaStreamTrack[]
}

type Watched = typeof window & { noted: Noted }

/**
 * Notes every peer connection, and every captured track and its clones; keeps pictures small and sound
 * as it is. Call it before `goto`.
 */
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

    // Everybody beeps alike: a browser would take the own beep for an echo of the other's.
    const raw = { echoCancellation: false, noiseSuppression: false, autoGainControl: false }
    const small = { width: 160, height: 120, frameRate: 10 }
    for (const name of ['getUserMedia', 'getDisplayMedia'] as const) {
      const capture = devices[name].bind(devices)
      devices[name] = async ({ audio, video }: MediaStreamConstraints = {}) => {
        const stream = await capture({
          audio: audio && { ...raw, ...Object(audio) },
          video: video && { ...small, ...Object(video) },
        })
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
interface Arriving {
  ssrc: number
  /** The sender's user id. */
  from?: string
  kind: 'audio' | 'video'
  /** How much sound has arrived and been played: a busy machine that stalls adds nothing. */
  playedMs: number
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
        // Opus has 48 samples a millisecond.
        const playedMs = ((stats.totalSamplesReceived ?? 0) - (stats.concealedSamples ?? 0)) / 48
        found.push({
          ssrc: stats.ssrc,
          from: offer.match(new RegExp(`a=ssrc:${stats.ssrc} cname:(\\S+)`))?.[1],
          kind: stats.kind,
          playedMs,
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

type Figure = 'playedMs' | 'packets' | 'energy' | 'frames'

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
  intervals?: number[]
}

async function rises(page: Page, what: keyof typeof FIGURES, wait: Wait) {
  const { from, streams = 1, ...polling } = wait
  const { kind, figure, least } = FIGURES[what]
  const before = await arriving(page, kind, from)
  const rising = async () =>
    gains(before, await arriving(page, kind, from), figure).filter((gain) => gain >= least).length
  await expect
    .poll(rising, { ...OFTEN, ...polling, message: `streams that bring ${what}` })
    .toBeGreaterThanOrEqual(streams)
}

/** New sound is played from now on. */
export const hears = (page: Page, wait: Wait = {}) => rises(page, 'sound', wait)
/** Packets of sound arrive from now on, loud or not. */
export const getsPackets = (page: Page, wait: Wait = {}) => rises(page, 'packets', wait)
/** New pictures are decoded from now on. */
export const sees = (page: Page, wait: Wait = {}) => rises(page, 'pictures', wait)

/**
 * A stream is there, and silent: without one it fails, or a call that never connected would pass. What
 * was on its way may still arrive, so the quiet is counted from the last sound.
 */
export async function hearsNothing(page: Page, { from, timeout }: Wait = {}) {
  let before: Arriving[] = []
  const quietMs = async () => {
    const now = await arriving(page, 'audio', from)
    const isNew = now.some((each) => !before.some(({ ssrc }) => ssrc === each.ssrc))
    if (isNew || gains(before, now, 'energy').some((gain) => gain >= AUDIBLE_ENERGY)) before = now
    // A stream that has ended may stay listed.
    return Math.max(0, ...gains(before, now, 'playedMs'))
  }
  await expect
    .poll(quietMs, { ...OFTEN, timeout, message: 'milliseconds of a stream without sound' })
    .toBeGreaterThanOrEqual(SILENCE_MS)
}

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

/** How many connections the page has used, the closed ones too. */
export const connectionsMade = (page: Page) =>
  page.evaluate(
    () => (window as Watched).noted.connections.filter((it) => it.remoteDescription).length,
  )

/** No connection is open, and no microphone, camera or screen is captured. */
export const holdsNoMedia = (page: Page) =>
  expect.poll(() => heldMedia(page), OFTEN).toEqual({ connections: 0, tracks: [] })

/** The browser asks before it opens a device, and nobody answers until `allow`. */
export async function leavePromptOpen(page: Page) {
  const prompt = await page.evaluateHandle(() => {
    const devices = navigator.mediaDevices
    const capture = devices.getUserMedia
    const waiting: (() => Promise<MediaStream>)[] = []
    devices.getUserMedia = (constraints) =>
      new Promise((resolve) => {
        waiting.push(() => {
          const opening = capture(constraints)
          resolve(opening)
          return opening
        })
      })
    return waiting
  })
  return {
    isShown: () => expect.poll(() => prompt.evaluate(({ length }) => length), OFTEN).toBe(1),
    /** Answers the kinds of the devices that have opened. */
    allow: () =>
      prompt.evaluate(async ([open]) => (await open?.())?.getTracks().map(({ kind }) => kind)),
  }
}

function loseTracks(page: Page, lost: 'screen' | 'audio'): Promise<void> {
  return page.evaluate((lost) => {
    for (const track of (window as Watched).noted.tracks) {
      const kind = 'displaySurface' in track.getSettings() ? 'screen' : track.kind
      if (track.readyState !== 'live' || kind !== lost) continue
      track.stop()
      track.dispatchEvent(new Event('ended'))
    }
  }, lost)
}

/** What the browser's own bar does to a shared screen. */
export const stopSharingFromBrowser = (page: Page) => loseTracks(page, 'screen')
/** As when a headset is pulled out. */
export const unplugMicrophone = (page: Page) => loseTracks(page, 'audio')
