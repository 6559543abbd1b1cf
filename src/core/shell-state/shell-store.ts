import { create } from 'zustand'
import { deviceStorage } from '../page/storage.ts'

const COLLAPSED_KEY = 'quorel_nav_collapsed'

interface ShellStore {
  drawerOpen: boolean
  /** A preference of this device: it outlives the session. */
  sidebarCollapsed: boolean
  /** While a footer is pinned, the tab bar and floating suggestions make room. */
  pinnedFooters: number
  /** Where an open chat has room for suggestions. */
  chatPlace: HTMLElement | null
  setChatPlace(chatPlace: HTMLElement | null): void
  /** The same below the list of chats. */
  listPlace: HTMLElement | null
  setListPlace(listPlace: HTMLElement | null): void
  setDrawerOpen(drawerOpen: boolean): void
  toggleSidebar(): void
  /** Counts a footer while it is shown; the result takes it off again. */
  addPinnedFooter(): () => void
}

export const useShellStore = create<ShellStore>()((set, get) => ({
  drawerOpen: false,
  sidebarCollapsed: deviceStorage.read(COLLAPSED_KEY) === '1',
  pinnedFooters: 0,
  chatPlace: null,
  listPlace: null,

  setChatPlace: (chatPlace) => set({ chatPlace }),
  setListPlace: (listPlace) => set({ listPlace }),
  setDrawerOpen: (drawerOpen) => set({ drawerOpen }),
  toggleSidebar: () => {
    const sidebarCollapsed = !get().sidebarCollapsed
    deviceStorage.write(COLLAPSED_KEY, sidebarCollapsed ? '1' : '0')
    set({ sidebarCollapsed })
  },
  addPinnedFooter: () => {
    const change = (by: number) =>
      set(({ pinnedFooters }) => ({ pinnedFooters: pinnedFooters + by }))
    let isPinned = true
    change(1)
    return () => {
      if (isPinned) change(-1)
      isPinned = false
    }
  },
}))
