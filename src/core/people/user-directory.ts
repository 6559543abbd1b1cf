/*
 * Holds the names and pictures of people in a store that screens can subscribe to. Every change
 * puts a new Map in place of the old one, so a subscriber that compares by reference notices it,
 * and a Map read earlier stays as it was.
 */
import { create } from 'zustand'
import { onSignOut } from '../session/on-sign-out.ts'

interface DirectoryEntry {
  name?: string
  avatar?: string
}

interface UserDirectoryState {
  userDirectory: ReadonlyMap<string, DirectoryEntry>
}

interface UserDirectoryActions {
  /** These entries and no others. */
  setUserDirectory(entries: ReadonlyMap<string, DirectoryEntry>): void
  /**
   * Replaces the whole entry: adding a known user with a name alone drops the avatar.
   */
  addUserToDirectory(userId: string, name?: string, avatar?: string): void
  removeUserFromDirectory(userId: string): void
  clearUserDirectory(): void
}

/** Names and pictures of the people in a conference, by user id. */
export const useUserDirectoryStore = create<UserDirectoryState & UserDirectoryActions>()((set) => ({
  userDirectory: new Map(),
  // Copied, so that later changes to the caller's Map do not reach the store unannounced.
  setUserDirectory: (entries) => set({ userDirectory: new Map(entries) }),
  addUserToDirectory: (userId, name, avatar) =>
    set(({ userDirectory }) => ({
      userDirectory: new Map(userDirectory).set(userId, { name, avatar }),
    })),
  removeUserFromDirectory: (userId) =>
    set((state) => {
      const userDirectory = new Map(state.userDirectory)
      userDirectory.delete(userId)
      return { userDirectory }
    }),
  clearUserDirectory: () => set({ userDirectory: new Map() }),
}))

onSignOut('stores', () => useUserDirectoryStore.getState().clearUserDirectory())
