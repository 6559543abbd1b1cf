import type { ComponentType } from 'react'
import { NotReadyPage } from './NotReadyPage.tsx'

/** Screens that are still to be built. Whoever builds one moves it to screens.ts. */
const NAMES = ['RoomChatPage'] as const

// biome-ignore lint/suspicious/noExplicitAny: the props of a screen are known once it is built.
type AnyScreen = ComponentType<any>

export const notReady = Object.fromEntries(
  NAMES.map((name): [string, AnyScreen] => [name, NotReadyPage]),
) as Record<(typeof NAMES)[number], AnyScreen>
