import type { TFunction } from 'i18next'
import { displayNameFor } from '#core/people/display-name.ts'

const EVENTS = [
  'group-created',
  'member-added',
  'member-left',
  'member-removed',
  'care-group-created',
  'care-group-closed',
] as const

/** Something that happened in a conversation; its message holds it as JSON. */
export interface SystemEvent {
  event: (typeof EVENTS)[number]
  actorId: string
  targetIds?: string[]
}

export function parseSystemEvent(text: string): SystemEvent | null {
  let fields: Record<string, unknown>
  try {
    fields = Object(JSON.parse(text))
  } catch {
    return null
  }
  const { actorId, targetIds } = fields
  const event = EVENTS.find((one) => one === fields.event)
  if (!event || typeof actorId !== 'string' || !actorId) return null
  if (!Array.isArray(targetIds)) return { event, actorId }
  return { event, actorId, targetIds: targetIds.filter((id) => typeof id === 'string') }
}

interface SystemEventContext {
  currentUserId: string | null | undefined
  nameFor: (userId: string) => string | null | undefined
  /** The day of a care group, ready to be shown. */
  careDate?: string | null
}

/** The line that tells of an event; null when there is nothing to tell. */
export function systemEventText(
  event: SystemEvent | null,
  t: TFunction<'chat'>,
  { currentUserId, nameFor, careDate }: SystemEventContext,
): string | null {
  if (!event) return null
  const isMe = (userId: string) => Boolean(currentUserId) && userId === currentUserId
  const nameOf = (userId: string) =>
    isMe(userId) ? t('system.you') : displayNameFor({ name: nameFor(userId), userId })

  const byMe = isMe(event.actorId)
  const actor = nameOf(event.actorId)
  const target = (event.targetIds ?? []).map(nameOf).join('، ')
  switch (event.event) {
    case 'care-group-created':
      return careDate ? t('system.careCreatedOn', { date: careDate }) : t('system.careCreated')
    case 'care-group-closed':
      return t('system.careClosed')
    case 'group-created':
      return byMe ? t('system.createdSelf') : t('system.created', { actor })
    case 'member-left':
      return byMe ? t('system.leftSelf') : t('system.left', { actor })
    case 'member-added':
      if (!target) return null
      return byMe ? t('system.addedSelf', { target }) : t('system.added', { actor, target })
    case 'member-removed':
      if (!target) return null
      return byMe ? t('system.removedSelf', { target }) : t('system.removed', { actor, target })
  }
}
