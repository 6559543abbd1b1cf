import { create } from 'zustand'
import { isKeyOf } from '#lib/look-up.ts'
import { deviceStorage, readStoredRecord, type StoredValues } from '../page/storage.ts'
import { onSignOut } from '../session/on-sign-out.ts'
import { useAuthStore } from '../session/page-session.ts'
import { assertAppLockPasskey, registerAppLockPasskey } from './passkey.ts'
import { bytesToBase64, hashPin, randomBytes } from './pin.ts'

const STORAGE_KEY = 'quorel_app_lock'

/** How long the page may stay hidden before it locks, in milliseconds. */
const APP_LOCK_TIMEOUTS = { immediate: 0, '1min': 60_000, '5min': 300_000 } as const
export type AppLockTimeout = keyof typeof APP_LOCK_TIMEOUTS

export interface AppLockConfig {
  pinHash: string
  salt: string
  biometricCredId: string | null
  timeout: AppLockTimeout
}

/** Whoever holds the phone can set the first one back; the second may stand still while the phone sleeps. */
interface Moment {
  clock: number
  uptime: number
}

interface AppLockState {
  config: AppLockConfig | null
  locked: boolean
  hiddenAt: Moment | null
}

interface AppLockActions {
  enabled(): boolean
  setPin(pin: string): Promise<void>
  verifyPin(pin: string): Promise<boolean>
  unlockWithPin(pin: string): Promise<boolean>
  enableBiometric(): Promise<boolean>
  disableBiometric(): void
  unlockWithBiometric(): Promise<boolean>
  setTimeoutOption(timeout: AppLockTimeout): void
  disable(): void
  lockNow(): void
  noteHidden(): void
  noteVisible(): void
  /** Takes up the lock that the device holds, and starts locked if there is one. */
  restore(): void
}

const thisMoment = (): Moment => ({ clock: Date.now(), uptime: performance.now() })

function msSince(before: Moment): number {
  const now = thisMoment()
  return Math.max(Math.abs(now.clock - before.clock), now.uptime - before.uptime)
}

const OPEN = { locked: false, hiddenAt: null }
const NO_LOCK = { ...OPEN, config: null }

function readLock(storage: StoredValues): AppLockConfig | null {
  const { pinHash, salt, biometricCredId, timeout } = readStoredRecord(storage, STORAGE_KEY) ?? {}
  if (typeof pinHash !== 'string' || typeof salt !== 'string') return null
  return {
    pinHash,
    salt,
    biometricCredId: typeof biometricCredId === 'string' ? biometricCredId : null,
    timeout: isKeyOf(APP_LOCK_TIMEOUTS, timeout) ? timeout : '1min',
  }
}

/** The lock of this device. Every tab has its own store over the one stored lock. */
export function createAppLockStore(storage: StoredValues = deviceStorage) {
  const atPageLoad = (): AppLockState => {
    const config = readLock(storage)
    return { config, locked: config !== null, hiddenAt: null }
  }

  return create<AppLockState & AppLockActions>()((set, get) => {
    /**
     * The lock as it stands now. Another tab may have changed it or taken it away; an old copy
     * would bring a replaced PIN back to life.
     */
    function current(): AppLockConfig | null {
      const config = readLock(storage)
      set(config ? { config } : NO_LOCK)
      return config
    }

    function store(config: AppLockConfig): void {
      if (!storage.write(STORAGE_KEY, JSON.stringify(config))) {
        throw new Error('This device did not store the app lock')
      }
      set({ config })
    }

    /** False when there is no lock to change. */
    function change(part: Partial<AppLockConfig>): boolean {
      const config = current()
      if (config) store({ ...config, ...part })
      return config !== null
    }

    return {
      ...atPageLoad(),
      enabled: () => get().config !== null,

      setPin: async (pin) => {
        const salt = bytesToBase64(randomBytes(16))
        const pinHash = await hashPin(pin, salt)
        const { biometricCredId = null, timeout = '1min' } = current() ?? {}
        store({ pinHash, salt, biometricCredId, timeout })
      },
      verifyPin: async (pin) => {
        const config = current()
        return config !== null && (await hashPin(pin, config.salt)) === config.pinHash
      },
      unlockWithPin: async (pin) => {
        const isRight = await get().verifyPin(pin)
        if (isRight) set(OPEN)
        return isRight
      },

      enableBiometric: async () => {
        const asked = current()?.salt
        if (!asked) return false
        try {
          const biometricCredId = await registerAppLockPasskey()
          // By then the lock may have gone, or be that of the next person.
          if (!biometricCredId || current()?.salt !== asked) return false
          return change({ biometricCredId })
        } catch {
          return false
        }
      },
      disableBiometric: () => {
        change({ biometricCredId: null })
      },
      unlockWithBiometric: async () => {
        const asked = current()?.biometricCredId
        if (!asked) return false
        const isVerified = await assertAppLockPasskey(asked).catch(() => false)
        // The device may ask for a minute; the lock can be somebody else's by then.
        if (!isVerified || current()?.biometricCredId !== asked) return false
        set(OPEN)
        return true
      },

      setTimeoutOption: (timeout) => {
        change({ timeout })
      },
      disable: () => {
        storage.remove(STORAGE_KEY)
        set(NO_LOCK)
      },
      lockNow: () => {
        if (current()) set({ locked: true })
      },
      noteHidden: () => {
        current()
        // Also without a lock: another tab may set one while this one is away.
        set({ hiddenAt: thisMoment() })
      },
      noteVisible: () => {
        const config = current()
        const { locked, hiddenAt } = get()
        if (!config || locked || hiddenAt === null) return
        const isLate = msSince(hiddenAt) >= APP_LOCK_TIMEOUTS[config.timeout]
        set({ locked: isLate, hiddenAt: null })
      },
      restore: () => set(atPageLoad()),
    }
  })
}

export const useAppLockStore = createAppLockStore()

// A tab that follows another one's sign-out leaves the stored lock alone: it may be the next person's.
onSignOut('stores', () => useAppLockStore.setState(NO_LOCK))
onSignOut('storage', () => useAppLockStore.getState().disable())

// A tab that followed another one's sign-out is not loaded again when the next session begins in it.
useAuthStore.subscribe((now, before) => {
  if (now.isAuthenticated && !before.isAuthenticated) useAppLockStore.getState().restore()
})
