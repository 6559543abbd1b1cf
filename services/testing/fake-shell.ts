// The Android shell's side of the bridge, for rules and journeys alike.
import { createHash } from 'node:crypto'

type Fields = Record<string, unknown>
type Ask = (operation: string, argument?: Fields) => Promise<unknown>

/** The half that lives in the page. A journey sends its text there: it may use nothing outside it. */
export function createBridge(ask: Ask) {
  const listeners = new Set<{ event: string; listener: (detail: unknown) => void }>()
  let keptLink: unknown

  const offer = (...operations: string[]) =>
    Object.fromEntries(operations.map((name) => [name, (given?: Fields) => ask(name, given)]))

  async function addListener(event: string, listener: (detail: unknown) => void) {
    const entry = { event, listener }
    listeners.add(entry)
    if (event === 'appUrlOpen' && keptLink) listener(keptLink)
    await ask('addListener', { event })
    return { remove: () => listeners.delete(entry) }
  }

  return {
    platform: () => 'android',
    addListener,
    ...offer('appInfo', 'httpGet', 'openBrowser', 'minimizeApp', 'share'),
    ...offer('setStatusBarStyle', 'setStatusBarColor'),
    QuorelPush: {
      addListener,
      ...offer('getDeviceId', 'getLaunchNotification', 'requestNotificationPermission'),
    },
    CallSession: offer('requestMediaPermissions', 'start', 'stop', 'setSpeaker'),
    LiveUpdate: offer('current', 'download', 'apply', 'notifyReady'),

    /** No part of the contract: how a test makes the phone speak. */
    emit(event: string, detail?: unknown): void {
      const hearing = [...listeners].filter((entry) => entry.event === event)
      if (event === 'appUrlOpen' && hearing.length === 0) keptLink = detail
      for (const { listener } of hearing) listener(detail)
    },
  }
}

export const sha256Of = (content: string) => createHash('sha256').update(content).digest('hex')

/** The half that outlives the page: it answers, and notes what it was asked. */
export function createPhone() {
  /** What the phone finds on the network, by address. */
  const files = new Map<string, string>()
  const calls: { operation: string; argument?: Fields }[] = []

  const answers: Record<string, (argument: Fields) => unknown> = {
    appInfo: () => ({ version: '1.4.0', build: '27' }),
    getDeviceId: () => ({ deviceId: 'phone-1', provider: 'fcm', registered: true }),
    getLaunchNotification: () => ({}),
    current: () => ({ version: '', shellCode: 27 }),
    httpGet({ url }) {
      const data = files.get(String(url).replace(/\?.*/, ''))
      return { status: data === undefined ? 404 : 200, data }
    },
    download({ url, sha256 }) {
      const archive = files.get(String(url))
      if (archive === undefined) throw new Error('There is no such archive.')
      if (sha256Of(archive) !== String(sha256).toLowerCase()) throw new Error('Wrong digest.')
    },
  }

  const ask: Ask = async (operation, argument) => {
    calls.push({ operation, argument })
    return answers[operation]?.(argument ?? {})
  }

  return {
    files,
    answers,
    ask,
    /** The arguments of each call of an operation, oldest first. */
    asked: (wanted: string) =>
      calls.filter(({ operation }) => operation === wanted).map(({ argument }) => argument),
  }
}

export type Phone = ReturnType<typeof createPhone>
