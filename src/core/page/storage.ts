import { isRecord, textsOf } from '#lib/readers.ts'

/** The part of the browser's key-value storage that the client uses. */
export type KeyValueStorage = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>

/** Reading the property alone can throw, where a browser forbids storage. */
function reach(kind: 'localStorage' | 'sessionStorage'): KeyValueStorage | null {
  try {
    return globalThis[kind] ?? null
  } catch {
    return null
  }
}

export interface StoredValues {
  read(key: string): string | null
  /** False when the device did not keep the value. */
  write(key: string, value: string): boolean
  remove(key: string): void
}

/** Storage that may be missing, refused or full: then nothing was stored, and nothing fails. */
export function storedValues(storage: () => KeyValueStorage | null): StoredValues {
  const attempt = <T>(work: (storage: KeyValueStorage) => T, otherwise: T): T => {
    try {
      const reachable = storage()
      return reachable ? work(reachable) : otherwise
    } catch {
      return otherwise
    }
  }
  return {
    read: (key) => attempt((s) => s.getItem(key), null),
    write: (key, value) =>
      attempt((s) => {
        s.setItem(key, value)
        return true
      }, false),
    remove: (key) => attempt((s) => s.removeItem(key), undefined),
  }
}

/** Storage that keeps in this page's memory what the device does not. */
export function withMemory(device: StoredValues): StoredValues {
  const memory = new Map<string, string>()
  return {
    read: (key) => device.read(key) ?? memory.get(key) ?? null,
    write(key, value) {
      const isKept = device.write(key, value)
      if (isKept) memory.delete(key)
      else {
        memory.set(key, value)
        // An older stored value must not win over the newer one in memory.
        device.remove(key)
      }
      return isKept
    },
    remove(key) {
      memory.delete(key)
      device.remove(key)
    },
  }
}

/** Kept on the device, shared by every tab. */
export const deviceStorage = storedValues(() => reach('localStorage'))

/** Kept for the life of this tab; where nothing may be stored, for that of the page. */
export const tabStorage = withMemory(storedValues(() => reach('sessionStorage')))

type ReadableValues = Pick<StoredValues, 'read'>

function readStoredJson(values: ReadableValues, key: string): unknown {
  try {
    return JSON.parse(values.read(key) ?? 'null')
  } catch {
    return null
  }
}

/** A stored JSON object, or null for anything else that stands there. */
export function readStoredRecord(
  values: ReadableValues,
  key: string,
): Record<string, unknown> | null {
  const stored = readStoredJson(values, key)
  return isRecord(stored) ? stored : null
}

/** The texts of a stored JSON list; none for anything else that stands there. */
export function readStoredTexts(values: ReadableValues, key: string): string[] {
  return textsOf(readStoredJson(values, key))
}
