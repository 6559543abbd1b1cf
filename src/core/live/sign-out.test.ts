import { expect, it } from 'vitest'
import type { StoreApi } from 'zustand'
import { useChatUiStore } from '../conversation/chat-ui-store.ts'
import { useConversationListStore } from '../conversation/conversation-list-store.ts'
import { useAppLockStore } from '../lock/app-lock-store.ts'
import { useUserDirectoryStore } from '../people/user-directory.ts'
import { signOutRegistry } from '../session/on-sign-out.ts'
import { useLastTabStore } from '../shell-state/last-tab-store.ts'
import { useCallStore } from './call-store.ts'
import { useHostedSessionStore } from './hosted-session-store.ts'
import { useLiveEventStore } from './live-event-store.ts'

const stores = {
  useAppLockStore,
  useCallStore,
  useChatUiStore,
  useConversationListStore,
  useHostedSessionStore,
  useLastTabStore,
  useLiveEventStore,
  useUserDirectoryStore,
} as unknown as Record<string, StoreApi<Record<string, unknown>>>

it.each(Object.entries(stores))('%s keeps nothing of the last person', (_, store) => {
  const clean = { ...store.getState() }
  const fields = Object.keys(clean).filter((key) => typeof clean[key] !== 'function')
  store.setState(Object.fromEntries(fields.map((key) => [key, 'theirs'])))
  signOutRegistry.runNow('stores')
  expect(store.getState()).toEqual(clean)
})
