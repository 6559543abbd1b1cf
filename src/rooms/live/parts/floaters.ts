import { useEffect, useState } from 'react'
import { createStore } from 'zustand'
import { type Clock, systemClock } from '#core/page/clock.ts'
import { fieldsOf, textOf } from '#lib/readers.ts'
import { notificationsSocket } from '#realtime/sockets/page-sockets.ts'

export const REACTION_EMOJI = ['\u{1F44F}', '\u2764\uFE0F', '\u{1F44D}', '\u{1F602}']

/** As long as the animation `qu-react-float`. */
const FLOAT_MS = 2500
export const MAX_FLOATERS = 8

export interface Floater {
  id: number
  emoji: string
  /** Per cent of the width, from where a line starts. */
  x: number
}

let lastId = 0

export function createFloaters(clock: Clock) {
  const store = createStore(() => ({ floaters: [] as Floater[] }))
  function push(emoji: string): void {
    const floater = { id: ++lastId, emoji, x: 8 + Math.random() * 84 }
    store.setState(({ floaters }) => ({ floaters: [...floaters, floater].slice(-MAX_FLOATERS) }))
    clock.setTimeout(() => {
      const { floaters } = store.getState()
      if (floaters[0] === floater) store.setState({ floaters: floaters.slice(1) })
    }, FLOAT_MS)
  }
  return { store, push }
}

/** The reactions go into a store that only their own layer draws: a crowd sends many a second. */
export function useFloatingReactions(roomId: string, eventId: string) {
  const [{ store, push }] = useState(() => createFloaters(systemClock))
  useEffect(
    () =>
      notificationsSocket.onEvent('event:reaction', (payload) => {
        const reaction = fieldsOf(payload)
        if (reaction.eventId === eventId && textOf(reaction.emoji)) push(textOf(reaction.emoji))
      }),
    [eventId, push],
  )
  function react(emoji: string): void {
    push(emoji)
    void notificationsSocket.emitWithAck('event:react', { roomId, eventId, emoji })
  }
  return { store, react }
}

export type Reactions = ReturnType<typeof useFloatingReactions>
