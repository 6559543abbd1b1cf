// The app that is not from a store replaces the client's files by itself, without a new release.

import { askShell } from '#core/config/ask-shell.ts'
import { listenToShell } from '#core/config/listen-to-shell.ts'
import {
  appDownloadUrl,
  BUNDLE_VERSION,
  profile,
  withoutTrailingSlashes,
} from '#core/config/profile.ts'
import { type LiveUpdate, type ShellBridge, shellBridge } from '#core/config/shell-bridge.ts'
import { BUILD_CHECK_INTERVAL_MS } from '#core/page/build-freshness.ts'
import { fieldsOf, nonBlankTextOrNull, numberOrNull, textOf } from '#lib/readers.ts'
import { objectFromJson } from './json.ts'

const UPDATE_FOLDER = '/android/direct'
const MANIFEST_TIMEOUT_MS = 8000
/** How long a version rests that could not be taken. Each further failure doubles it. */
const FIRST_REST_MS = 5 * 60_000

interface LiveUpdateManifest {
  version: string
  sha256: string
  /** The lowest version code of the app that can run this build. */
  minShell: number
}

export interface LiveUpdateNotices {
  /** The newest client can't run in this app; the new app is at this address. */
  onNeedsAppUpdate(packageUrl: string): void
  /** The newest client runs from the next start, or at once when `applyNow` is called. */
  onReady(applyNow: () => void): void
}

interface LiveUpdateCollaborators extends LiveUpdateNotices {
  plugin: LiveUpdate
  origin: string
  builtInVersion: string
  readManifest(address: string): Promise<unknown>
}

type Decision =
  { kind: 'none' } | { kind: 'needs-app-update' | 'download'; manifest: LiveUpdateManifest }

type Outcome = Decision['kind'] | 'error'

function manifestOf(answer: unknown): LiveUpdateManifest | null {
  const fields = fieldsOf(typeof answer === 'string' ? objectFromJson(answer) : answer)
  const version = textOf(fields.version)
  const sha256 = textOf(fields.sha256)
  const digits = nonBlankTextOrNull(fields.minShell)
  const minShell = numberOrNull(digits ? Number(digits) : fields.minShell) ?? -1
  const isValid = /^[\w.-]{1,100}$/.test(version) && /^[\da-f]{64}$/i.test(sha256) && minShell >= 0
  return isValid ? { version, sha256, minShell } : null
}

/** Two builds of one revision differ only in their stamp, and in how much of it they spell out. */
function isSameBuild(one: string, other: string): boolean {
  const [a, b] = [one, other].map((name) => /^[\da-f]{7,40}(?=-|$)/.exec(name.toLowerCase())?.[0])
  return a && b ? a.startsWith(b) || b.startsWith(a) : one === other
}

function decideLiveUpdate(
  manifest: LiveUpdateManifest | null,
  running: { liveVersion: string; builtInVersion: string; shellCode: number },
): Decision {
  const { liveVersion, builtInVersion, shellCode } = running
  if (!manifest || isSameBuild(manifest.version, liveVersion || builtInVersion)) {
    return { kind: 'none' }
  }
  const isShellTooOld = shellCode > 0 && manifest.minShell > shellCode
  return { kind: isShellTooOld ? 'needs-app-update' : 'download', manifest }
}

/** Returns the check. Whoever calls it while one runs gets the running one; it never fails. */
function createLiveUpdateCheck(page: LiveUpdateCollaborators): () => Promise<Outcome> {
  const { plugin, origin, builtInVersion } = page
  const folder = `${withoutTrailingSlashes(origin)}${UPDATE_FOLDER}`
  const announced = new Set<string>()
  let failed = { version: '', restMs: 0, at: 0 }
  let running: Promise<Outcome> | null = null

  /** Each return to the app looks for an update: without a rest, each would fetch a broken one again. */
  async function take({ version, sha256 }: LiveUpdateManifest): Promise<Outcome> {
    const hasFailed = failed.version === version
    // In either direction: once the phone's clock was set back, the rest would last as long as that.
    if (hasFailed && Math.abs(Date.now() - failed.at) < failed.restMs) return 'none'
    try {
      const url = `${folder}/bundles/${encodeURIComponent(version)}.zip`
      await plugin.download({ url, sha256, version })
      await plugin.apply({ version, now: false })
    } catch (failure) {
      const restMs = hasFailed ? 2 * failed.restMs : FIRST_REST_MS
      failed = { version, restMs, at: Date.now() }
      throw failure
    }
    // Should that fail, the next start still brings it.
    page.onReady(() => void plugin.apply({ version, now: true }).catch(() => {}))
    return 'download'
  }

  async function check(): Promise<Outcome> {
    const { version: liveVersion, shellCode } = await plugin.current()
    const manifest = manifestOf(await page.readManifest(`${folder}/bundle.json`))
    const decision = decideLiveUpdate(manifest, { liveVersion, builtInVersion, shellCode })
    if (decision.kind === 'none') return 'none'
    if (decision.kind === 'download') return take(decision.manifest)

    const { version } = decision.manifest
    if (!announced.has(version)) {
      announced.add(version)
      page.onNeedsAppUpdate(appDownloadUrl(origin))
    }
    return decision.kind
  }

  return function checkLiveUpdate() {
    running ??= check()
      .catch(() => 'error' as const)
      .finally(() => {
        running = null
      })
    return running
  }
}

async function readManifest(shell: ShellBridge, address: string): Promise<unknown> {
  const { status, data } = await shell.httpGet({
    url: `${address}?t=${Date.now()}`,
    headers: { 'Cache-Control': 'no-store' },
    connectTimeoutMs: MANIFEST_TIMEOUT_MS,
    readTimeoutMs: MANIFEST_TIMEOUT_MS,
  })
  if (status < 200 || status > 299) throw new Error(`manifest ${status}`)
  return data
}

/** Looks for a newer client at the start, on every return to the app, and now and then. */
export function installLiveUpdate(notices: LiveUpdateNotices): () => void {
  const shell = shellBridge()
  if (!shell) return () => {}
  void askShell(() => shell.LiveUpdate.notifyReady())

  const checkLiveUpdate = createLiveUpdateCheck({
    ...notices,
    plugin: shell.LiveUpdate,
    origin: profile.apiBases.app,
    builtInVersion: BUNDLE_VERSION,
    readManifest: (address) => readManifest(shell, address),
  })

  async function look(): Promise<void> {
    // The old client runs on until the next start: each further check would download the same again.
    if ((await checkLiveUpdate()) === 'download') stop()
  }

  const stopListening = listenToShell(() => shell.addListener('resume', () => void look()))
  const timer = setInterval(() => {
    if (document.visibilityState === 'visible') void look()
  }, BUILD_CHECK_INTERVAL_MS)
  function stop(): void {
    stopListening()
    clearInterval(timer)
  }
  void look()
  return stop
}
