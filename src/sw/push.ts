import { lookUp } from '#lib/look-up.ts'
import { hideActionCode } from '#lib/messages/action-code.ts'
import { callChipPreviewLabel, isCallBeginning } from '#lib/messages/call-chip.ts'
import { isPathSegment, pathSegment } from '#lib/path-segment.ts'
import { type PushData, pushOpenTarget } from '#lib/push-target.ts'
import { convertedTextOf, type Fields, fieldsOf, textOf } from '#lib/readers.ts'
import { OPEN_MESSAGE, PUSH_MESSAGE, surfaceOf } from '#lib/worker-messages.ts'
import { textsLeft } from '#lib/worker-texts.ts'
import { isAppNavigation } from './offline.ts'

export interface AppWindow {
  id: string
  url: string
  visibilityState: string
  postMessage(message: unknown, transfer: Transferable[]): void
  focus(): Promise<unknown>
  navigate(path: string): Promise<unknown>
}

/** As much of the worker's scope as pushes need. */
export interface PushScope {
  clients: {
    matchAll(which: { type: 'window'; includeUncontrolled: boolean }): Promise<readonly AppWindow[]>
    openWindow(path: string): Promise<unknown>
  }
  registration: {
    showNotification(title: string, options: NotificationOptions): Promise<void>
    getNotifications(which: {
      tag: string
    }): Promise<readonly Pick<Notification, 'data' | 'requireInteraction'>[]>
  }
}

// Chromium draws no SVG in a notification.
const ICON = '/icons/icon-192.png'
const BADGE = '/icons/badge-96.png'

/** A tab that the phone had put to sleep needs a moment to wake. */
const WAKING_MS = 3000

/** Some browsers let a tap open a window for one second only. */
const GLANCE_MS = 700

function payloadOf(text: string): Fields | null {
  try {
    return fieldsOf(JSON.parse(text))
  } catch {
    return null
  }
}

function notificationOf(text: string, texts: Record<string, string>) {
  const json = payloadOf(text)
  const payload = json ?? {}
  const { conversationId } = payload
  const written = textOf(payload.body) || textOf(payload.messageText) || textOf(payload.txt)
  const inWords = (english: string) => lookUp(texts, english) ?? english
  const shown = json ? hideActionCode(callChipPreviewLabel(written) ?? written) : text
  const data: PushData = {
    conversationId,
    conversationType: payload.conversationType || payload.type,
    ...fieldsOf(payload.data),
  }
  // Beside a conversation, the outer type is the kind of that.
  const type = data.type ?? (conversationId ? undefined : payload.type)
  const isOfChats = type === undefined || /^(call|message)$/.test(surfaceOf({ type }) ?? '')
  // What is not about chats stands by itself: one child's medicine must not take the place of another's.
  const shared = isOfChats ? 'chat-notification' : ''
  const tag = convertedTextOf(payload.tag) || convertedTextOf(conversationId) || shared
  return {
    tellsOfCall: isCallBeginning(shown),
    title: textOf(payload.title) || inWords('New Message'),
    body: inWords(shown || 'You have a new message'),
    icon: textOf(payload.icon) || ICON,
    badge: textOf(payload.badge) || BADGE,
    tag,
    // Else a call would be silent where an unread message of its conversation still stands, and a medicine's
    // reminder where its last one does. Browsers refuse it without a tag.
    renotify: data.type === 'call.invite' || (!isOfChats && tag !== ''),
    requireInteraction: Boolean(payload.requireInteraction),
    data,
  }
}

/** The app's open pages, also one that this worker does not control, as after a forced reload. */
async function appWindows({ clients }: PushScope): Promise<AppWindow[]> {
  const windows = await clients.matchAll({ type: 'window', includeUncontrolled: true })
  return windows.filter(({ url }) => isAppNavigation(new URL(url)))
}

export async function receivePush(scope: PushScope, text = ''): Promise<void> {
  const { title, tellsOfCall, ...options } = notificationOf(
    text,
    await textsLeft().catch(() => ({})),
  )
  const { data } = options
  const visible = (await appWindows(scope)).filter((page) => page.visibilityState === 'visible')
  // A visible page may be locked, signed out, still loading, or the offline page.
  const answers = visible.map((page) => isAnswered(page, { kind: PUSH_MESSAGE, data }, WAKING_MS))
  if (surfaceOf(data) && (await Promise.all(answers)).includes(true)) return
  const ring = tellsOfCall ? await ringIn(scope, options.tag) : undefined
  await scope.registration.showNotification(title, { ...options, ...ring })
}

/** What the message that a call leaves in its chat keeps of the ring whose place it takes: a tap must lead to the call. */
async function ringIn({ registration }: PushScope, tag: string) {
  const standing = await registration.getNotifications({ tag })
  const ring = standing.find(({ data }) => fieldsOf(data).type === 'call.invite')
  return ring && { data: ring.data, requireInteraction: ring.requireInteraction }
}

function targetOf(data: PushData): string {
  if ('url' in data) return pushOpenTarget(data) ?? '/'
  // Older services name only the conversation.
  const id = convertedTextOf(data.conversationId)
  if (!isPathSegment(id)) return '/'
  const isRoom = data.conversationType === 'room'
  const place = data.type === 'call.invite' ? 'call' : isRoom ? 'room' : 'chat'
  // People talk in the family's home, whichever is open. Only a therapist's talks with the assistant
  // lie in the other one: direct ones whose id names nobody.
  const isAmongPeople = data.conversationType !== 'direct' || id.startsWith('c:')
  return `/${place}/${pathSegment(id)}${isAmongPeople ? '?apc=family' : ''}`
}

function isAnswered(page: AppWindow, message: object, patienceMs: number): Promise<boolean> {
  const { port1, port2 } = new MessageChannel()
  return new Promise((resolve) => {
    const end = (answered: boolean) => {
      clearTimeout(timer)
      port1.close()
      resolve(answered)
    }
    const timer = setTimeout(() => end(false), patienceMs)
    port1.onmessage = ({ data }) => end(data === true)
    page.postMessage(message, [port2])
  })
}

const succeeds = (work: Promise<unknown>) =>
  work.then(
    () => true,
    () => false,
  )

/** Lets an open page go to a path by itself where it can: a reload would end a call and lose unsent text. */
async function showIn(scope: PushScope, page: AppWindow, path: string, data: PushData) {
  const message = { kind: OPEN_MESSAGE, path, data }
  const controlled = await scope.clients.matchAll({ type: 'window', includeUncontrolled: false })
  if (controlled.some(({ id }) => id === page.id)) {
    await succeeds(page.focus())
    return (await isAnswered(page, message, WAKING_MS)) || succeeds(page.navigate(path))
  }
  // Such a page cannot be navigated, and a tap may focus a window or open one, but not both.
  return (await isAnswered(page, message, GLANCE_MS)) && succeeds(page.focus())
}

export async function openTapped(
  scope: PushScope,
  notification: { data: unknown; close(): void },
): Promise<void> {
  notification.close()
  const data = fieldsOf(notification.data)
  const path = targetOf(data)
  const [page] = await appWindows(scope)
  if (!page || !(await showIn(scope, page, path, data))) await scope.clients.openWindow(path)
}
