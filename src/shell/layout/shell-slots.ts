import type { ComponentType } from 'react'
import type { ChildFormValue } from '#account/child/child-form.ts'
import type { Persona } from '#core/persona/model.ts'

export interface RoomEventState {
  eventId: string
  /** "live" while people can be in it. */
  status: string
}

/** What features put into the layouts, which lie above them and cannot import them. */
export interface ShellSlots {
  /** Shows a picture or video over the whole page. */
  MediaViewer: ComponentType
  /** Says on a persona's home page that it is to be deleted. */
  PendingDeletionBanner: ComponentType<{ persona: Persona; className?: string }>
  /** Takes the place of the page. */
  KeptChildStep: ComponentType<{ form: ChildFormValue }>
  readRoomEvents: (roomId: string) => Promise<readonly RoomEventState[]>
}
