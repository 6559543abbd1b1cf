/** A part of the client that is a file of its own, and is loaded once. */
export interface Part<Value> {
  /** What was loaded, if it was. */
  peek(): Value | undefined
  load(): Promise<Value>
  subscribe(listener: () => void): () => void
}

export function createPart<Value>(fetchPart: () => Promise<Value>): Part<Value> {
  let value: Value | undefined
  let loading: Promise<Value> | null = null
  const listeners = new Set<() => void>()

  async function load() {
    value = await fetchPart()
    for (const listener of listeners) listener()
    return value
  }

  return {
    peek: () => value,
    load() {
      if (value !== undefined) return Promise.resolve(value)
      loading ??= load().finally(() => {
        loading = null
      })
      return loading
    },
    subscribe(listener) {
      listeners.add(listener)
      return () => {
        listeners.delete(listener)
      }
    },
  }
}
