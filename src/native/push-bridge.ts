// Inside the shell, messages come through the phone's own push provider. This keeps the phone
// registered for whoever is signed in, and for nobody else, and opens what a tap asks for.

import { invalidateIdentityOnPush } from '#core/cache/identity.ts'
import { openTold } from '#core/cache/page-return.ts'
import { askShell } from '#core/config/ask-shell.ts'
import { listenToShell } from '#core/config/listen-to-shell.ts'
import type { ShellDevice, ShellNotification } from '#core/config/shell-bridge.ts'
import { getAppVersion } from '#core/config/version.ts'
import { notificationsApi, type PushProvider } from '#core/notifications/notification-service.ts'
import { usePhoneRemoval } from '#core/notifications/phone-removal.ts'
import { createNextChance } from '#core/page/next-chance.ts'
import { pushPersonaKey } from '#core/session/claims.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { appRelativePath } from '#lib/app-path.ts'
import { pushOpenTarget } from '#lib/push-target.ts'
import { type Fields, fieldsOf, textOf } from '#lib/readers.ts'
import { objectFromJson } from './json.ts'

/** Registering and unregistering never fail; true means that the service has confirmed it. */
interface PushCollaborators {
  register(deviceId: string, provider: PushProvider): Promise<boolean>
  /**
   * With the token of the person whom it was registered for, who may have left by now. False when the service
   * refuses, as it does once that token has expired; null without an answer.
   */
  unregister(deviceId: string, provider: PushProvider, token: string): Promise<boolean | null>
  navigate(path: string): void
}

interface Device {
  id: string
  provider: PushProvider
}

/** One person's time on this phone. */
interface Stay {
  userId: string
  /** The person's newest access token. */
  token: string
  registeredKey: string | null
  isRegistering: boolean
  isOver: boolean
  /** The service has refused to remove the phone with this token, and would do so again. */
  isRefused: boolean
}

function deviceOf({ deviceId, provider }: ShellDevice): Device | null {
  const id = textOf(deviceId)
  return id ? { id, provider: provider === 'fcm' ? 'fcm' : 'pushe' } : null
}

function followRegistration({ register, unregister }: PushCollaborators): () => void {
  let device: Device | null = null
  let stay: Stay | null = null
  /** People whose removal the service has not confirmed: it may go on sending their messages. */
  const leavers = new Set<Stay>()
  let wasPermissionAsked = false
  let isDisposed = false
  let lastRun: Promise<unknown> = Promise.resolve()

  /** Runs one call after the other, or a slow registration could arrive after the removal meant to end it. */
  function inTurn(run: () => Promise<unknown>): Promise<unknown> {
    lastRun = lastRun.then(run, run)
    return lastRun
  }

  function forget(...gone: Stay[]): void {
    for (const person of gone) leavers.delete(person)
    if (leavers.size === 0) usePhoneRemoval.setState({ isUnconfirmed: false })
  }

  async function findDevice(): Promise<Device | null> {
    if (device) return device
    const answer = await askShell((shell) => shell.QuorelPush.getDeviceId())
    // An id that was announced meanwhile is the newer one.
    if (answer?.registered) device ??= deviceOf(answer)
    return device
  }

  async function registerFor(person: Stay): Promise<void> {
    const found = await findDevice()
    const key = pushPersonaKey(person.userId, person.token)
    if (!found || isDisposed || person.isOver || key === person.registeredKey) return
    person.isRegistering = true
    const isConfirmed = await register(found.id, found.provider)
    person.isRegistering = false
    person.registeredKey = isConfirmed && found === device ? key : null
    // The service knows one person for each phone.
    if (person.registeredKey && !person.isOver) forget(...leavers)
  }

  /** Removes unconfirmed registrations, too: the answer may be lost, or an earlier start made them. */
  async function removeFor(person: Stay): Promise<void> {
    const mayBeOvertaken = person.isRegistering
    const found = await findDevice()
    if (!leavers.has(person)) return
    const isRemoved = found && (await unregister(found.id, found.provider, person.token))
    person.isRefused = isRemoved === false
    if (isRemoved && !mayBeOvertaken) forget(person)
    // A phone without an id gets no messages, unless its provider is only late.
    else if (!found) usePhoneRemoval.setState({ isUnconfirmed: false })
  }

  /**
   * Tries while the person's token is good, which the service knows and this phone's clock may not. Whoever is
   * signed in by then takes the phone over instead.
   */
  async function removeUntilConfirmed(person: Stay): Promise<void> {
    const nextChance = createNextChance()
    await inTurn(() => removeFor(person))
    while (leavers.has(person) && !person.isRefused) {
      await nextChance()
      if (isDisposed) return
      await inTurn(() => (stay ? registerFor(stay) : removeFor(person)))
    }
  }

  /** Adds to the leavers only the first time: by the second, the removal may have been confirmed. */
  function end(person: Stay): void {
    if (!person.isOver) leavers.add(person)
    person.isOver = true
  }

  function synchronise(): void {
    if (isDisposed) return
    const { userId, token } = useAuthStore.getState()
    if (stay && stay.userId !== userId) {
      end(stay)
      void removeUntilConfirmed(stay)
      stay = null
    }
    if (!userId || !token) return

    if (!wasPermissionAsked) {
      wasPermissionAsked = true
      void askShell((shell) => shell.QuorelPush.requestNotificationPermission())
    }
    stay ??= {
      userId,
      token,
      registeredKey: null,
      isRegistering: false,
      isOver: false,
      isRefused: false,
    }
    const person = stay
    person.token = token
    void inTurn(() => registerFor(person))
  }

  function adopt(announced: ShellDevice): void {
    const previous = device
    const next = deviceOf(announced)
    if (next && next.id !== previous?.id) {
      device = next
      const person = stay
      if (person) person.registeredKey = null
      if (person && previous) {
        void inTurn(() => unregister(previous.id, previous.provider, person.token))
      }
    }
    synchronise()
  }

  /** Removes out of turn: nobody waits for a slow registration to sign out. After it this is repeated. */
  async function leave(): Promise<void> {
    if (!stay) return
    end(stay)
    if (device) await removeFor(stay)
  }

  const stops = [
    listenToShell((shell) => shell.QuorelPush.addListener('registered', adopt)),
    onSignOut('device', leave),
    useAuthStore.subscribe(synchronise),
  ]
  synchronise()
  return () => {
    isDisposed = true
    for (const stop of stops) stop()
  }
}

const dataOf = ({ data }: ShellNotification): Fields =>
  fieldsOf(typeof data === 'string' ? objectFromJson(data) : data)

/** What a tap opens, always a path inside the app: a foreign page would hold the bridge to the phone. */
function tapTarget(notification: ShellNotification): string | null {
  const data = dataOf(notification)
  if ('url' in data) return pushOpenTarget(data)
  const url = textOf(notification.url)
  if (url.startsWith('/')) return appRelativePath(url)
  try {
    const { pathname, search, hash } = new URL(url)
    return appRelativePath(`${pathname}${search}${hash}`)
  } catch {
    return null
  }
}

function followTaps({ navigate }: PushCollaborators): () => void {
  const open = (notification?: ShellNotification | null) => {
    const target = notification && tapTarget(notification)
    if (target) navigate(target)
  }
  const stop = listenToShell((shell) =>
    shell.QuorelPush.addListener('notificationTapped', (notification) => {
      invalidateIdentityOnPush(dataOf(notification))
      open(notification)
    }),
  )
  void askShell((shell) => shell.QuorelPush.getLaunchNotification()).then((launch) =>
    open(launch?.notification),
  )
  return stop
}

const thisPage: PushCollaborators = {
  register: async (deviceId, provider) =>
    notificationsApi.registerDevicePush(deviceId, provider, await getAppVersion()),
  unregister: notificationsApi.unregisterDevicePush,
  navigate: openTold,
}

export function installPushBridge(collaborators = thisPage): () => void {
  const stops = [followRegistration(collaborators), followTaps(collaborators)]
  return () => {
    for (const stop of stops) stop()
  }
}
