/*
 * Runs the chat creator against a lab service, and checks what becomes of a group when answers are
 * lost, pictures fail or come late, or somebody else signs in midway. A test plants faults or
 * swaps the upload, calls create, and then compares the outcome, the openings and messages
 * gathered in seen, and the cached list. Nothing waits in real time: the clock is advanced by hand
 * past each limit.
 */
import '#core/language/page-texts.ts'
import { QueryObserver } from '@tanstack/react-query'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { queryKeys } from '#core/cache/query-keys.ts'
import { setLanguage } from '#core/language/language.ts'
import { createConversationListLoader } from '#realtime/conversations/conversation-list.ts'
import { type ChatClient, createChatClient } from '#realtime/messages/testing/chat-client.ts'
import { createConversationAdmin } from '#realtime/people/conversation-admin.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { MARYAM } from '../../../services/testing/people.ts'
import { createChatCreator } from './create-chat.ts'
import type { CreateChat, GroupRequest } from './new-chat-request.ts'
import { listedConversations } from './new-pictures.ts'

const SECOND = 1000

let clock: FakeClock
let lab: Lab
let client: ChatClient
let create: CreateChat
let admin: ReturnType<typeof createConversationAdmin>
let upload: (file: File, conversationId: string, slot: string) => Promise<string>
/** What the person saw: conversations that opened, and what they were told. */
let seen: string[]
let stopReading: () => void
let ownUserId: string

beforeEach(async () => {
  setLanguage('en', { store: false })
  // One clock drives the lab, the client and the creator, so that one advance moves them all.
  clock = createFakeClock()
  lab = createLab({ clock })
  client = createChatClient(lab, clock)
  await client.connect(MARYAM)
  seen = []
  ownUserId = lab.driver.person(MARYAM).uid
  upload = async (file) => `att:${file.name}`
  admin = createConversationAdmin(client.emitChatV2WithAck)
  // An observed query is fetched again when it is invalidated. Without a subscriber it would only
  // be marked stale, and the cached list would not follow the service.
  const list = new QueryObserver(client.cache, {
    queryKey: queryKeys.conversations.list(),
    queryFn: () => createConversationListLoader(client.rest).fetchAll(),
  })
  stopReading = list.subscribe(() => undefined)
  // The first reading has to be in the cache: the creator adds a group only to a list that is
  // there.
  await clock.settle()
  create = createChatCreator({
    cache: client.cache,
    clock,
    admin,
    // Looks the function up at each call, so that a test can replace it after the creator was
    // built. ownUserId below is read in the same way.
    upload: (...given) => upload(...given),
    recordFriend: async (userId) => void seen.push(`friend ${userId}`),
    ownUserId: () => ownUserId,
    // The place never changes here, so no test gets 'listed'.
    place: () => '/?modal=new-chat',
    async open(conversationId) {
      // A group that is opened before the cached list holds it leaves 'nothing at' in seen.
      const found = listed(conversationId)
      seen.push(found ? `opened ${found.title}` : `nothing at ${conversationId}`)
    },
    tell: {
      noPeer: () => seen.push('nobody chosen'),
      notCreated: (message) => seen.push(message),
      noPictures: (detail) => seen.push(`no pictures: ${detail}`),
    },
  })
})

afterEach(() => {
  stopReading()
  // Holds for each test, on top of what it expects itself.
  expect(lab.complaints).toEqual([])
  lab.close()
})

const listed = (id: string) =>
  listedConversations(client.cache).find(({ conversationId }) => conversationId === id)
const groupsCalled = (title: string) =>
  listedConversations(client.cache).filter((conversation) => conversation.title === title)

/**
 * Asks for two people besides the owner, so the group that is made has three members.
 */
function group(title: string, files: Pick<GroupRequest, 'avatarFile' | 'coverFile'> = {}) {
  const people = [2, 3].map((digit) => lab.driver.person(`+98912111000${digit}`))
  return {
    type: 'group',
    title,
    participantIds: people.map(({ uid }) => uid),
    memberContacts: people.map(({ uid, displayName }) => ({ uid, displayName })),
    isPublic: false,
    adminOnlyMessages: false,
    ...files,
  } satisfies GroupRequest
}

const picture = (name: string) => new File(['x'], name, { type: 'image/png' })

it('opens a new group at once, though no list was read since', async () => {
  // The reading that follows the making hangs for 5 seconds. The group opens all the same, because
  // the creator has put it into the cached list itself.
  lab.driver.fault({ path: '/chat-v2/conversations', delay: 5 * SECOND })
  expect(await create(group('School'))).toBe('opened')
  expect(seen).toEqual(['opened School'])
  // The late reading brings the group too, and has to replace the added entry, not double it.
  await clock.advance(5 * SECOND)
  expect(groupsCalled('School')).toHaveLength(1)
})

it('makes one group only when the answer is lost', async () => {
  lab.driver.fault({ event: 'chat:create-group', lose: 'answer' })
  // Pasted names bring marks along that the list does not show.
  const creating = create(group('\u202bSchool'))
  // Long enough for the wait for an answer to end; the group is then found by reading the list.
  await clock.advance(10 * SECOND)
  expect(await creating).toBe('opened')
  expect(groupsCalled('School')).toHaveLength(1)
})

it('looks for what came late before it makes a second one', async () => {
  // The list cannot be read either: nobody knows whether the group is there.
  lab.driver.fault({ event: 'chat:create-group', lose: 'answer' })
  lab.driver.fault({ path: '/chat-v2/conversations', answer: { status: 500 } })
  const creating = create(group('School'))
  await clock.advance(10 * SECOND)
  expect(await creating).toBe('unanswered')
  // The second call reads the list, finds the group of the first and makes none. That settles the
  // open attempt, so the third call makes a new group: three calls, two groups.
  expect(await create(group('School'))).toBe('opened')
  expect(await create(group('School'))).toBe('opened')
  expect(groupsCalled('School')).toHaveLength(2)
  // An unanswered attempt is reported by its outcome alone and leaves nothing in seen.
  expect(seen).toEqual(['opened School', 'opened School'])
})

it('tells why the service refused', async () => {
  // The words shown follow from the code, not from the message 'no'.
  const answer = { ok: false, code: 'MEMBER_LIMIT', message: 'no' }
  lab.driver.fault({ event: 'chat:create-group', answer })
  expect(await create(group('School'))).toBe('failed')
  expect(seen).toEqual(['This group has reached its member limit.'])
})

it('opens a group without its pictures when one of them fails', async () => {
  // The avatar does arrive, but both pictures go into one update that waits for both uploads, so
  // one failure leaves both null.
  upload = async (_file, _id, slot) => {
    if (slot === 'cover') throw new Error('too dark')
    return 'att:1'
  }
  const files = { avatarFile: picture('a.png'), coverFile: picture('c.png') }
  expect(await create(group('School', files))).toBe('opened')
  await clock.settle()
  expect(seen).toEqual(['no pictures: too dark', 'opened School'])
  expect(groupsCalled('School')).toMatchObject([{ avatarUrl: null, coverUrl: null }])
})

it('still sets a late picture, but not over one that was set meanwhile', async () => {
  upload = async (file) => {
    // Each upload takes 50 seconds. At 45 the creator has given up and opened the group; 5 seconds
    // later both files arrive.
    await new Promise<void>((resolve) => clock.setTimeout(resolve, 50 * SECOND))
    return `att:${file.name}`
  }
  const files = { avatarFile: picture('a.png'), coverFile: picture('c.png') }
  const creating = create(group('School', files))
  await clock.advance(45 * SECOND)
  expect(await creating).toBe('opened')
  expect(seen).toEqual(['no pictures: it took too long', 'opened School'])

  await admin.updateConversation(lab.driver.group('School'), { avatarUrl: 'att:newer' })
  // A late picture is compared with the cached list, not with the service, so the newer avatar has
  // to be read into it first.
  await client.cache.invalidateQueries()
  await clock.advance(5 * SECOND)
  expect(groupsCalled('School')).toMatchObject([{ avatarUrl: 'att:newer', coverUrl: 'att:c.png' }])
})

it('neither opens nor changes anything for whoever has signed in since', async () => {
  upload = async () => {
    // Here the person changes during the upload: the group exists by then, but its picture is not
    // set and it is not opened.
    ownUserId = 'somebody else'
    return 'att:1'
  }
  await create(group('School', { avatarFile: picture('a.png') }))
  await client.cache.invalidateQueries()
  expect(groupsCalled('School')).toMatchObject([{ avatarUrl: null }])

  ownUserId = lab.driver.person(MARYAM).uid
  upload = async () => {
    throw new Error('uploaded in the name of the next person')
  }
  const making = create(group('Choir', { avatarFile: picture('a.png') }))
  // By now create has run up to its first await with the first person's id, so the change falls
  // while the group is being made.
  ownUserId = 'somebody else'
  await making

  // The second try first looks whether the first has arrived.
  ownUserId = lab.driver.person(MARYAM).uid
  // This time the request itself is lost, so there is no group to find later.
  lab.driver.fault({ event: 'chat:create-group', lose: 'request' })
  lab.driver.fault({ path: '/chat-v2/conversations', answer: { status: 500 } })
  const unanswered = create(group('Trip'))
  await clock.advance(10 * SECOND)
  expect(await unanswered).toBe('unanswered')
  const again = create(group('Trip'))
  // The change falls while the second try reads the list. The maker has to stop there, or it would
  // make the group for the next person.
  ownUserId = 'somebody else'
  await again
  await client.cache.invalidateQueries()
  expect(groupsCalled('Trip')).toEqual([])
  expect(seen).toEqual([])
})
