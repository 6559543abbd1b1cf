/*
 * Opens a socket of its own, asks the server for a new room over it and closes it again.
 * connectOnce turns the events of the link into one promise, settled by a connection, a chat:error
 * or the time-out. Only then is the request sent, and its answer has a time limit of its own.
 */
import i18next from 'i18next'
import type { SocketLike } from './socket-like.ts'
import { createSocketLink, type Handshake } from './socket-link.ts'
import type { SocketPage } from './socket-page.ts'
import { type ChatError, errorFrom, waitForEvent } from './wait-for-event.ts'

const CONNECTION_TIMEOUT_MS = 5000
const ANSWER_TIMEOUT_MS = 15_000
const CLOSE_DELAY_MS = 300

export interface NewRoom {
  participants?: string[]
  [setting: string]: unknown
}

export interface RoomCreated {
  conversationId: string
}

/** The server misses the conversation that is only about to be created. */
const isAboutNoConversation = (error?: ChatError) =>
  error?.code === 'BAD_AUTH' && String(error.message).includes('conversationId')

/**
 * Creates a conference room over a connection that is closed right after. For a screen that lets people
 * open one: here they only enter those that there are.
 */
export async function createRoomOverOwnSocket(
  page: SocketPage,
  address: string,
  payload: NewRoom,
): Promise<RoomCreated> {
  const { clock, log, session } = page
  const token = session.currentAccessToken()
  if (!token) throw new Error(i18next.t('connection.notSignedIn'))
  const userId = session.currentUserId()
  const invited = Array.isArray(payload.participants) ? payload.participants : []
  // The user comes first, and empty or repeated ids drop out: user "a" with invited ["b", "a", ""]
  // gives ["a", "b"].
  const participants = [...new Set([userId, ...invited].filter(Boolean))]
  if (participants.length === 0) throw new Error(i18next.t('connection.noParticipants'))

  log.lifecycle('chat', 'Creating room via temp socket')
  const chatType = 'room'
  const connection = connectOnce(page, {
    address,
    auth: { token, userId, chatType, participants },
    query: { chatType },
  })
  try {
    const socket = await connection.connected
    // Waiting starts before the request is sent, so that a quick answer is not missed.
    const created = waitForEvent<RoomCreated>(clock, socket, {
      event: 'chat:room-created',
      timeoutMs: ANSWER_TIMEOUT_MS,
      isExpected: isAboutNoConversation,
    })
    socket.emit('chat:create-room', payload)
    return await created
  } finally {
    // Runs after success and failure alike, even when no connection came about, so the link does
    // not go on trying.
    clock.setTimeout(connection.close, CLOSE_DELAY_MS)
  }
}

function connectOnce(page: SocketPage, handshake: Handshake) {
  const { clock, log } = page
  let close = () => {}
  const connected = new Promise<SocketLike>((resolve, reject) => {
    const timer = clock.setTimeout(
      () => reject(new Error(i18next.t('connection.socketTimedOut'))),
      CONNECTION_TIMEOUT_MS,
    )
    const link = createSocketLink(
      page,
      { firstDelayMs: 1000, returnsAfterServerClose: false },
      {
        opened(socket) {
          socket.on('chat:error', (error?: ChatError) => {
            clock.clearTimeout(timer)
            // The complaint about the missing conversationId shows that the server can be reached,
            // so it counts as connected.
            if (isAboutNoConversation(error)) resolve(socket)
            else reject(errorFrom(error, i18next.t('connection.socketFailed')))
          })
        },
        connected(socket) {
          clock.clearTimeout(timer)
          resolve(socket)
        },
        disconnected: (reason) => log.connection('chat', `Temp socket disconnected: ${reason}`),
        // Only logged: the promise stays open, and a later attempt may succeed until the 5000 ms
        // are over.
        failed: ({ message }) => log.error('chat', `Temp socket connection error: ${message}`),
      },
    )
    link.open(handshake)
    close = link.close
  })
  // The promise runs its function at once, so close is already that of the link here.
  return { connected, close }
}
