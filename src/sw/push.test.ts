import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type AppWindow, openTapped, type PushScope, receivePush } from './push.ts'

const ORIGIN = 'https://app.example'
vi.stubGlobal('location', { origin: ORIGIN })

beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }))
afterEach(() => void vi.useRealTimers())

interface OpenPage {
  visible?: boolean
  answers?: boolean
  locked?: boolean
  uncontrolled?: boolean
  path?: string
}

/** A browser with these pages. Like the real one, it lets a tap focus or open a window only once. */
function browser(...pages: OpenPage[]) {
  const done: string[] = []
  const shown: (NotificationOptions & { title: string })[] = []
  let isTapSpent = false
  async function spendTap(what: string) {
    if (isTapSpent) throw new Error('Not allowed')
    isTapSpent = true
    done.push(what)
  }
  const windowOf = (page: OpenPage, index: number): AppWindow => ({
    id: String(index),
    url: ORIGIN + (page.path ?? '/'),
    visibilityState: page.visible ? 'visible' : 'hidden',
    postMessage(message, [port]) {
      const { kind, path = '' } = Object(message)
      done.push(`${kind} ${index} ${path}`.trim())
      if (page.answers) (port as MessagePort).postMessage(!page.locked)
      else if (port) void vi.runAllTimersAsync()
    },
    focus: () => spendTap(`focus ${index}`),
    async navigate(path) {
      if (page.uncontrolled) throw new TypeError('Not controlled')
      done.push(`navigate ${index} ${path}`)
    },
  })
  const scope: PushScope = {
    clients: {
      matchAll: async ({ includeUncontrolled }) =>
        pages.map(windowOf).filter((_, at) => includeUncontrolled || !pages[at]?.uncontrolled),
      openWindow: (path) => spendTap(`open ${path}`),
    },
    registration: {
      showNotification: async (title, more) => void shown.push({ title, ...more }),
      getNotifications: async ({ tag }) => {
        const last = shown.filter((one) => one.tag === tag).at(-1)
        return last
          ? [{ data: last.data, requireInteraction: last.requireInteraction === true }]
          : []
      },
    },
  }
  const push = (payload: object) => receivePush(scope, JSON.stringify(payload))
  const tap = (data: unknown) => openTapped(scope, { data, close: () => done.push('close') })
  return { scope, done, shown, push, tap }
}

const DEFAULTS = { title: 'New Message', body: 'You have a new message', tag: 'chat-notification' }

test.each([
  [undefined, DEFAULTS],
  ['null', DEFAULTS],
  ['{"title":{},"body":"ACT-AB12CD","data":"x"}', DEFAULTS],
  ['plain ACT-AB12CD', { ...DEFAULTS, body: 'plain ACT-AB12CD' }],
  ['{"messageText":"Shall I?\\nACT-AB12CD","txt":"no"}', { body: 'Shall I?' }],
  [
    '{"txt":"Shall I? ACT-AB","requireInteraction":1}',
    { body: 'Shall I?', requireInteraction: true },
  ],
  [
    '{"conversationId":"c:1","type":"room","data":{"conversationId":"c:2"}}',
    { tag: 'c:1', data: { conversationId: 'c:2', conversationType: 'room' } },
  ],
])('the push %s is shown as %j', async (text, notification) => {
  const { scope, shown } = browser()
  await receivePush(scope, text)
  expect(shown).toMatchObject([notification])
})

test.each([
  [{ data: { type: 'chat.message' } }, 0],
  [{ data: { type: 'call.invite' } }, 0],
  [{ data: { type: 'clinic.report_ready' } }, 0],
  [{ conversationId: 'c:1' }, 0],
  [{ data: { type: 'medication.reminder_due' } }, 1],
  [{ conversationId: 'c:1', data: { type: 'safety.alert' } }, 1],
  [{ data: { type: 'of.tomorrow' } }, 1],
  [{ body: 'Of no kind' }, 1],
])(
  'beside a visible page %j makes %i notifications, and else always one',
  async (payload, count) => {
    const open = browser({}, { visible: true, uncontrolled: true, answers: true })
    await open.push(payload)
    expect(open.shown).toHaveLength(count)
    expect(open.done).toEqual(['quorel:push 1'])

    const away = browser({}, { visible: true, path: '/api/finance/pay' })
    await away.push(payload)
    expect(away.shown).toHaveLength(1)
    expect(away.done).toEqual([])
  },
)

test('a call is heard also where it takes the place of an unread message', async () => {
  const { push, shown } = browser()
  const types = ['chat.message', 'call.invite', 'call.cancelled']
  for (const type of types) await push({ conversationId: 'c:1', data: { type } })
  const tag = 'c:1'
  expect(shown).toMatchObject([
    { tag, renotify: false },
    { tag, renotify: true },
    { tag, renotify: false },
  ])
})

test('only what is about chats shares a place, and a reminder is heard also in that of an earlier one', async () => {
  const { push, shown } = browser()
  const reminder = { data: { type: 'medication.reminder_due' } }
  for (const payload of [
    reminder,
    { type: 'medication.reminder_due' },
    { data: { type: 'system' } },
  ])
    await push(payload)
  await push({ ...reminder, tag: 'dose' })
  await push({ data: { type: 'chat.message' } })
  expect(shown).toMatchObject([
    // A browser refuses to be heard again without a tag.
    ...Array(3).fill({ tag: '', renotify: false }),
    { tag: 'dose', renotify: true },
    { tag: 'chat-notification', renotify: false },
  ])
})

test('the message that a call leaves in its chat leads to the call as long as its ring stands', async () => {
  const { push, shown } = browser()
  const typesAfter = async (body: string, type: string) => {
    await push({ conversationId: 'c:1', body, data: { type } })
    return shown.at(-1)?.data.type
  }
  expect(await typesAfter('Voice call', 'chat.message')).toBe('chat.message')
  expect(await typesAfter('Amir is calling', 'call.invite')).toBe('call.invite')
  expect(await typesAfter('Voice call', 'chat.message')).toBe('call.invite')
  expect(await typesAfter('Where are you?', 'chat.message')).toBe('chat.message')
  expect(await typesAfter('Voice call', 'chat.message')).toBe('chat.message')
})

test.each<[string, OpenPage[], number]>([
  ['is locked', [{ answers: true, locked: true }], 1],
  ['does not listen', [{}], 1],
  ['is locked, beside an open one', [{ answers: true, locked: true }, { answers: true }], 0],
])('a visible page that %s leaves a warning to the system: %#', async (_what, pages, count) => {
  const { push, shown } = browser(...pages.map((page) => ({ ...page, visible: true })))
  await push({ data: { type: 'security.signin_new_device' } })
  expect(shown).toHaveLength(count)
})

const HOSTILE = [
  '//evil.example',
  '/\\evil.example',
  '/.//evil.example',
  '/\t/evil.example',
  'javascript:alert(1)',
  'https://evil.example/',
  `${ORIGIN}.evil.example/`,
  `/${'a'.repeat(2048)}`,
  '',
  null,
]

test.each<[unknown, string]>([
  [{ type: 'chat.message', url: '/chat/1', apc: 'guardian' }, '/chat/1?apc=family'],
  [{ type: 'of.tomorrow', url: '/x', apc: 'practitioner' }, '/?apc=practitioner'],
  [{ conversationId: 'c:1:2', conversationType: 'call.invite' }, '/chat/c%3A1%3A2?apc=family'],
  [{ conversationId: 'c:1:2', conversationType: 'direct' }, '/chat/c%3A1%3A2?apc=family'],
  [{ conversationId: 't', conversationType: 'direct' }, '/chat/t'],
  [{ conversationId: 'c', type: 'call.invite' }, '/call/c?apc=family'],
  [{ conversationId: 'r', conversationType: 'room' }, '/room/r?apc=family'],
  [{ conversationId: '..//evil.example' }, '/chat/..%2F%2Fevil.example?apc=family'],
  [{ conversationId: '..' }, '/'],
  [null, '/'],
  ...HOSTILE.map((url): [unknown, string] => [{ url, conversationId: 'c' }, '/']),
])('tap %# opens its page, and never leaves the app', async (data, path) => {
  const { tap, done } = browser()
  await tap(data)
  expect(done).toEqual(['close', `open ${path}`])
})

test.each<[string, OpenPage[], string[]]>([
  ['answers is not loaded anew', [{ answers: true }, {}], ['focus 0', 'quorel:open 0 /x']],
  ['is silent is navigated', [{}], ['focus 0', 'quorel:open 0 /x', 'navigate 0 /x']],
  [
    'was reloaded by force is still asked',
    [{ uncontrolled: true, answers: true }],
    ['quorel:open 0 /x', 'focus 0'],
  ],
  [
    'can be neither asked nor navigated leaves the tap to a new window',
    [{ uncontrolled: true }],
    ['quorel:open 0 /x', 'open /x'],
  ],
  ['is in the middle of a payment is left alone', [{ path: '/api/finance/pay' }], ['open /x']],
])('at a tap, a page that %s', async (_what, pages, steps) => {
  const { tap, done } = browser(...pages)
  await tap({ url: '/x' })
  expect(done).toEqual(['close', ...steps])
})
