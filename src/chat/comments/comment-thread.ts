import { create } from 'zustand'
import type { Clock } from '#core/page/clock.ts'
import {
  type MessageComment,
  normaliseComment,
  type WireComment,
} from '#realtime/messages/message-records.ts'
import type { ChatV2Api } from '#realtime/operations/chat-v2-api.ts'
import type { ChatV2SocketState } from '#realtime/sockets/chat-v2-socket.ts'

const PATIENCE_MS = 15_000
/** After so long no answer will come: the service is silent to whoever has left the chat, or was removed. */
const SILENCE_MS = 60_000

/** A comment that the service has not sent back yet. */
export interface PendingComment extends MessageComment {
  hasFailed: boolean
  /** When the comment was sent; null while there is no connection that it could leave by. */
  leftAt: number | null
  /** Equal comments that stood there before: none of them is this one. */
  earlierIds: readonly string[]
}

interface Target {
  conversationId: string
  messageId: string
}

interface CommentThreadParts {
  api: Pick<
    ChatV2Api,
    | 'isConnected'
    | 'getComments'
    | 'onComments'
    | 'subscribeComments'
    | 'unsubscribeComments'
    | 'onCommentAdded'
    | 'addComment'
  >
  onSocketState(listener: (state: ChatV2SocketState) => void): () => void
  clock: Clock
  random(): number
  ownUserId(): string | null
  /** Puts the words of an unsent comment back into the field. False when there is no room for them. */
  giveBack(text: string, isOpen: boolean): boolean
}

interface ThreadState {
  /** In the order that the service gives. */
  comments: readonly MessageComment[]
  pending: readonly PendingComment[]
  isLoading: boolean
}

const isWhole = ({ _id, sender }: MessageComment) => Boolean(_id && sender.userId)

const isEqual = (one: MessageComment, other: MessageComment) =>
  one.text === other.text && one.sender.userId === other.sender.userId

/**
 * The comments below one message. The service acknowledges none: a comment has been sent when it comes
 * back, and has not when the thread, read a good while later, lacks it. That is found out also after the
 * thread was closed.
 */
export function createCommentThread(target: Target, parts: CommentThreadParts) {
  const { api, clock } = parts
  const useThread = create<ThreadState>()(() => ({ comments: [], pending: [], isLoading: false }))
  const { getState: get, setState: set } = useThread
  /** When the reading was asked for that still waits for its answer; null when none does. */
  let askedAt: number | null = null
  let timer: unknown = null
  let isOpen = false
  let stops: (() => void)[] = []

  const isHere = ({ conversationId, messageId }: Target) =>
    conversationId === target.conversationId && messageId === target.messageId

  const departure = () => (api.isConnected() ? clock.now() : null)

  function changePending(change: (comment: PendingComment) => Partial<PendingComment>): void {
    set({ pending: get().pending.map((comment) => ({ ...comment, ...change(comment) })) })
  }

  function pendingWithout(arrived: readonly MessageComment[]): PendingComment[] {
    return get().pending.filter(
      (mine) => !arrived.some((one) => isEqual(one, mine) && !mine.earlierIds.includes(one._id)),
    )
  }

  function read(): void {
    askedAt ??= clock.now()
    api.getComments(target)
  }

  const isUnclear = () => get().pending.some(({ hasFailed }) => !hasFailed)

  function stop(): void {
    for (const stopListening of stops) stopListening()
    stops = []
    clock.clearTimeout(timer)
    timer = null
    askedAt = null
  }

  /** Stops listening once nobody looks, and nothing is on its way. */
  function rest(): void {
    if (!isOpen && !isUnclear()) stop()
  }

  /** Gives up the comments that left long before a reading and are missing in it: they were not sent. */
  function giveUpLost(readAt: number): void {
    const isLost = ({ hasFailed, leftAt }: PendingComment) =>
      !hasFailed && leftAt !== null && readAt - leftAt >= PATIENCE_MS
    const kept = get().pending.filter((one) => !isLost(one) || !parts.giveBack(one.text, isOpen))
    set({ pending: kept.map((one) => (isLost(one) ? { ...one, hasFailed: true } : one)) })
    rest()
  }

  /** Reads again until it is clear what has become of every comment. */
  function readLater(): void {
    if (!isUnclear() || timer !== null) return
    timer = clock.setTimeout(() => {
      timer = null
      const isSilent = askedAt !== null && clock.now() - askedAt >= SILENCE_MS
      if (isSilent) giveUpLost(clock.now())
      else if (api.isConnected()) read()
      readLater()
    }, PATIENCE_MS)
  }

  function hearThread({ comments: wires, ...place }: Target & { comments?: WireComment[] }): void {
    if (!isHere(place)) return
    const comments = (wires ?? []).map(normaliseComment).filter(isWhole)
    const readAt = askedAt ?? 0
    askedAt = null
    set({ comments, pending: pendingWithout(comments), isLoading: false })
    giveUpLost(readAt)
  }

  function hearComment(event: Target & WireComment): void {
    const comment = normaliseComment(event)
    const { comments } = get()
    if (!isHere(event) || !isWhole(comment)) return
    if (comments.some(({ _id }) => _id === comment._id)) return
    set({ comments: [...comments, comment], pending: pendingWithout([comment]) })
    rest()
  }

  function followConnection(): () => void {
    let wasCut = false
    return parts.onSocketState((state) => {
      if (state === 'disconnected') {
        wasCut = true
        askedAt = null
      }
      if (state !== 'connected') return
      if (isOpen) api.subscribeComments(target.messageId)
      if (wasCut) read()
      wasCut = false
      changePending(({ leftAt }) => ({ leftAt: leftAt ?? clock.now() }))
    })
  }

  /** Sends a comment. False when it could not even be handed over; then it is not in the thread either. */
  function handOver({ _id, text }: PendingComment): boolean {
    try {
      api.addComment({ ...target, text })
      readLater()
      return true
    } catch (error) {
      console.error('[Comments] Failed to send:', error)
      set({ pending: get().pending.filter((comment) => comment._id !== _id) })
      return false
    }
  }

  return {
    useThread,
    conversationId: target.conversationId,

    /** Reads the thread and follows it; returns how to stop. What is on its way stays. */
    open(): () => void {
      isOpen = true
      set({ comments: [], isLoading: true })
      if (stops.length === 0) {
        stops = [api.onComments(hearThread), api.onCommentAdded(hearComment), followConnection()]
      }
      read()
      api.subscribeComments(target.messageId)
      readLater()
      return () => {
        isOpen = false
        api.unsubscribeComments(target.messageId)
        rest()
      }
    },

    /** Ends all work with a session. What has become of the comments on their way is found out at the next opening. */
    rest(): void {
      stop()
      changePending(({ leftAt }) => ({ leftAt: leftAt ?? clock.now() }))
    },

    /** Drops what is shown and what is on its way, once whoever wrote has signed out. */
    forget(): void {
      stop()
      set({ comments: [], pending: [] })
    },

    /** Whether the comment is on its way; otherwise its text is still the writer's to keep. */
    send(written: string): boolean {
      const text = written.trim()
      const userId = parts.ownUserId()
      if (!text) return false
      if (!userId) {
        console.error('[Comments] Cannot send: no userId available')
        return false
      }
      const now = clock.now()
      const comment: MessageComment = {
        _id: `temp_${now}_${parts.random()}`,
        sender: { userId, displayName: null },
        text,
        createdAt: new Date(now).toISOString(),
        editedAt: null,
        deletedAt: null,
      }
      const { comments, pending } = get()
      const earlierIds = comments.filter((one) => isEqual(one, comment)).map(({ _id }) => _id)
      const mine = { ...comment, hasFailed: false, leftAt: departure(), earlierIds }
      set({ pending: [...pending, mine] })
      return handOver(mine)
    },

    /** Lets go of the comments that were not sent, and tells what they said. */
    takeFailed(): string[] {
      const failed = get().pending.filter(({ hasFailed }) => hasFailed)
      set({ pending: get().pending.filter((comment) => !failed.includes(comment)) })
      return failed.map(({ text }) => text)
    },

    retry(id: string): void {
      const comment = get().pending.find(({ _id }) => _id === id)
      if (!comment?.hasFailed) return
      changePending(({ _id }) => (_id === id ? { hasFailed: false, leftAt: departure() } : {}))
      handOver(comment)
    },
  }
}

export type CommentThread = ReturnType<typeof createCommentThread>
