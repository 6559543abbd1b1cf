import i18next from 'i18next'
import { create } from 'zustand'
import { wait } from '#core/page/clock.ts'
import type { StateDetail } from './connection-state.ts'
import type { ConversationSocket } from './conversation-socket.ts'
import { type EndpointService, findEndpoint } from './endpoint-lookup.ts'
import type { SocketPage } from './socket-page.ts'
import type { ConnectionState } from './watched-link.ts'

/** The pause between the lookup of the server and the connection to it. */
const SETTLE_MS = 2000
const CONNECTION_TIMEOUT_MS = 15_000

interface SwitchRequest {
  token: string
  conversationId: string
  chatType: string
  /** The signed-in person included. */
  participants: string[]
  /** By which a screen later releases its own binding, and no other's. */
  ownerId?: string
}

interface ChatConnectionState {
  connectionState: ConnectionState
  reconnectAttempt: number
  isConnected: boolean
  /** The conversation that the socket is, or is being, bound to. */
  activeConversationId: string | null
  notificationConnected: boolean
  error: string | null
  blockedConversations: ReadonlySet<string>
}

interface ChatConnectionActions {
  /** Binds the socket to a conversation; progress shows in the state. */
  switchConversation(request: SwitchRequest): void
  /** Ends an owner's interest, at any stage. The socket closes when nobody else has one. */
  release(ownerId: string): void
  disconnect(): void
  /** Binds at once, to the server in use: for whoever has looked it up already. */
  connect(token: string, conversationId: string, chatType: string, participants: string[]): void
  /**
   * Binds the conversation no more until the next sign-out: for one that is closed for good. Not for whom
   * a host has blocked: the service turns them away, and lets them in again once they are unblocked.
   */
  markConversationBlocked(conversationId: string): void
  /** This and the next are for whoever binds the socket past this store. */
  setError(error: string | null): void
  setActiveConversationId(conversationId: string | null): void
  setNotificationConnected(notificationConnected: boolean): void
}

/** A conversation to bind, and who wants it: the latest comes last. */
interface Target {
  request: SwitchRequest
  owners: Set<string | undefined>
}

const targetOf = (request: SwitchRequest): Target => ({
  request,
  owners: new Set([request.ownerId]),
})

function addOwners(target: Target, { owners }: Target): void {
  for (const owner of owners) {
    target.owners.delete(owner)
    target.owners.add(owner)
  }
}

const UNBOUND = {
  connectionState: 'disconnected',
  reconnectAttempt: 0,
  isConnected: false,
  activeConversationId: null,
  error: null,
} as const

function errorAfter(state: ConnectionState, reason?: string): { error?: string | null } {
  if (state === 'connected') return { error: null }
  if (state !== 'disconnected') return {}
  if (reason === 'explicit') return { error: null }
  // After whatever else ends a connection it is on its way back.
  return { error: i18next.t('connection.lost', { reason: i18next.t('connection.closedByServer') }) }
}

/**
 * Moves the conversation socket from one conversation to the next, one move at a time. Of the
 * requests that arrive meanwhile only the latest counts.
 */
export function createChatConnectionStore(
  page: Pick<SocketPage, 'clock' | 'log'>,
  socket: ConversationSocket,
  service: EndpointService,
  apiBaseUrl: string,
) {
  const { clock, log } = page
  const note = (summary: string) => log.lifecycle('chat', summary)

  /** What the socket was last moved to, until it is released or refused. */
  let current: Target | null = null
  let waiting: Target | null = null
  let isMoving = false
  /** Counts the moves: whatever belongs to an earlier one does nothing any more. */
  let epoch = 0
  let stopMirror = () => {}
  let connectionTimer: unknown = null

  const useChatConnectionStore = create<ChatConnectionState & ChatConnectionActions>()(
    (set, get) => ({
      ...UNBOUND,
      notificationConnected: false,
      blockedConversations: new Set(),
      switchConversation: (request) => requestMove(targetOf(request)),
      release,
      disconnect,
      connect(token, conversationId, chatType, participants) {
        const target = targetOf({ token, conversationId, chatType, participants })
        if (isBlocked(target, 'connect') || isHere(target, 'connection')) return
        stopMove()
        waiting = null
        current = target
        bind(target, 'Store')
      },
      markConversationBlocked: (conversationId) =>
        set({ blockedConversations: new Set([...get().blockedConversations, conversationId]) }),
      setError: (error) => set({ error }),
      setActiveConversationId: (activeConversationId) => set({ activeConversationId }),
      setNotificationConnected: (notificationConnected) => set({ notificationConnected }),
    }),
  )
  const { getState: state, setState: set } = useChatConnectionStore

  function isBlocked({ request }: Target, what: string): boolean {
    const { conversationId } = request
    if (!state().blockedConversations.has(conversationId)) return false
    note(`User is blocked from ${conversationId} — refusing to ${what}`)
    return true
  }

  /** Whether the socket is at the target, or on its way there: then the target's owners join those it has. */
  function isHere(target: Target, what: string): boolean {
    const { conversationId } = target.request
    const shown = isMoving ? 'connecting' : state().connectionState
    if (current?.request.conversationId !== conversationId || shown === 'disconnected') return false
    note(`Already ${shown} to ${conversationId} — skipping ${what}`)
    addOwners(current, target)
    waiting = null
    return true
  }

  function requestMove(target: Target): void {
    const { conversationId } = target.request
    if (isBlocked(target, 'switch') || isHere(target, 'switch')) return
    if (!isMoving) {
      void move(target)
      return
    }
    note(`Transition in progress — queueing switch to ${conversationId}`)
    if (waiting?.request.conversationId === conversationId) addOwners(waiting, target)
    else waiting = target
  }

  async function move(target: Target): Promise<void> {
    const { conversationId, ownerId } = target.request
    const { activeConversationId, isConnected } = state()
    stopMove()
    const started = epoch
    // Other screens may still wait for the same conversation to come back.
    if (current?.request.conversationId === conversationId) addOwners(current, target)
    else current = target
    isMoving = true
    note(`Starting transition to ${conversationId} (owner=${ownerId || 'none'})`)
    if (activeConversationId && isConnected) {
      note(`Tearing down connection to ${activeConversationId} before switching`)
    }
    socket.disconnect()
    // Whoever waits for a connection must not take the last one for theirs.
    set({ ...UNBOUND, connectionState: 'connecting', activeConversationId: conversationId })

    note(`Fetching dynamic socket endpoint for ${conversationId}...`)
    const endpoint = await findEndpoint(page, service, target.request, apiBaseUrl)
    if (started !== epoch) return
    if ('refusal' in endpoint) {
      giveUp(i18next.t(`connection.${endpoint.refusal}`))
      return
    }
    socket.setServerUrl(endpoint.url)
    note(`Waiting 2 seconds before connecting to ${conversationId}...`)
    await wait(clock, SETTLE_MS)
    if (started !== epoch) return
    connectionTimer = clock.setTimeout(() => {
      log.error('chat', `Socket connection timed out after ${CONNECTION_TIMEOUT_MS}ms`)
      giveUp(i18next.t('connection.timedOut'))
    }, CONNECTION_TIMEOUT_MS)
    bind(target, 'Orchestrator')
  }

  function bind({ request }: Target, who: string): void {
    const { token, conversationId, chatType, participants } = request
    const started = epoch
    const summary = { chatType, participants: participants.length }
    log.connection('chat', `${who}: connecting to ${conversationId} (epoch=${epoch})`, summary)
    stopMirror = socket.onStateChange((next, detail) => {
      // The socket closes a silent connection only to open another: that is not giving up.
      const isReplaced = detail?.reason === 'io client disconnect'
      if (started === epoch) mirror(conversationId, isReplaced ? 'reconnecting' : next, detail)
    })
    socket.connect({ token, chatType, participants, conversationId })
    set({
      connectionState: 'connecting',
      activeConversationId: conversationId,
      isConnected: false,
      error: null,
    })
  }

  function mirror(conversationId: string, next: ConnectionState, detail: StateDetail = {}): void {
    const isConnected = next === 'connected'
    set({
      connectionState: next,
      reconnectAttempt: detail.attempt ?? 0,
      isConnected,
      ...errorAfter(next, detail.reason),
      ...(isConnected && { activeConversationId: conversationId }),
    })
    if (!isConnected && next !== 'disconnected') return
    clock.clearTimeout(connectionTimer)
    if (!isMoving) return
    isMoving = false
    if (isConnected) note(`Transition complete to ${conversationId}`)
    moveOn()
  }

  function moveOn(): void {
    const next = waiting
    waiting = null
    if (!next) return
    note(`Processing queued transition to ${next.request.conversationId}`)
    requestMove(next)
  }

  function stopMove(): void {
    epoch++
    isMoving = false
    clock.clearTimeout(connectionTimer)
    stopMirror()
  }

  function giveUp(error: string): void {
    stopMove()
    current = null
    socket.disconnect()
    set({ connectionState: 'disconnected', isConnected: false, error })
    moveOn()
  }

  function disconnect(): void {
    stopMove()
    current = null
    waiting = null
    socket.disconnect()
    socket.setServerUrl(apiBaseUrl)
    set(UNBOUND)
  }

  function release(ownerId: string): void {
    if (waiting?.owners.delete(ownerId) && waiting.owners.size === 0) waiting = null
    if (!current?.owners.delete(ownerId) || current.owners.size > 0) return
    const next = waiting
    disconnect()
    if (next) requestMove(next)
  }

  return {
    useChatConnectionStore,
    /** Whose request was the last to be followed, or null. */
    getConversationOwnerId: () => [...(current?.owners ?? [])].pop() ?? null,
  }
}

export type ChatConnectionStore = ReturnType<
  typeof createChatConnectionStore
>['useChatConnectionStore']
