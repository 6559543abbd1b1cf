import type { Clock } from '#core/page/clock.ts'
import { atMost } from '../at-most.ts'
import { AttachmentError, type SignedAddress } from '../sending/attachments-client.ts'

/** With less time left, an address may end before the file has arrived. */
const MARGIN_MS = 30_000
/** Holds when the service names no end. */
const LIFETIME_MS = 300_000
/** Well inside the margin, so that the old address is not handed out again. */
const RENEWAL_LEAD_MS = 15_000
const RETRY_MS = 30_000
/** A message can be here before its writer has attached its files; until then they are refused. */
const RETRIES_AFTER_REFUSAL_MS = [1000, 2000, 4000, 8000]
/** A chat full of pictures asks for all of them at once; sending a message must not wait for that. */
const REQUESTS_AT_ONCE = 4

export interface DownloadPage {
  clock: Clock
  /** Resolves as soon as somebody can see the page. */
  visible(): Promise<void>
}

/** The signed addresses of stored files, each asked for once and used until shortly before its end. */
export function createDownloadUrls(
  request: (attachmentId: string) => Promise<SignedAddress>,
  { clock, visible }: DownloadPage,
) {
  const downloadUrlCache = new Map<string, { url: string; expMs: number }>()
  const running = new Map<string, Promise<string>>()
  const fewAtATime = atMost(REQUESTS_AT_ONCE)

  function drop(id: string): void {
    const { url = '' } = downloadUrlCache.get(id) ?? {}
    if (url.startsWith('blob:')) URL.revokeObjectURL(url)
    downloadUrlCache.delete(id)
  }

  function keep(id: string, { url, expiresAt }: SignedAddress): void {
    const now = clock.now()
    for (const [known, { expMs }] of downloadUrlCache) {
      if (expMs <= now) drop(known)
    }
    downloadUrlCache.set(id, { url, expMs: Date.parse(expiresAt ?? '') || now + LIFETIME_MS })
  }

  function ask(id: string): Promise<string> {
    const asked = running.get(id)
    if (asked) return asked
    const answer = fewAtATime(() => request(id))
      .then((address) => {
        // After a sign-out, nobody may find it any more.
        if (running.get(id) === answer) keep(id, address)
        return address.url
      })
      .finally(() => {
        if (running.get(id) === answer) running.delete(id)
      })
    running.set(id, answer)
    return answer
  }

  const remainingMs = (id: string) => (downloadUrlCache.get(id)?.expMs ?? 0) - clock.now()

  async function getAttachmentDownloadUrl(id: string): Promise<string> {
    const known = downloadUrlCache.get(id)
    return known && remainingMs(id) > MARGIN_MS ? known.url : ask(id)
  }

  return {
    getAttachmentDownloadUrl,

    /** A new address in place of a known one that does not work. Null when there is no other. */
    async refreshAttachmentDownloadUrl(id: string): Promise<string | null> {
      drop(id)
      return ask(id).catch(() => null)
    },

    /** What was just sent from this device is shown from there, instead of being fetched back. */
    showFromHere(id: string, file: Blob): void {
      keep(id, { url: URL.createObjectURL(file) })
    },

    /** The known address while it works, without asking. */
    knownUrl: (id: string) =>
      remainingMs(id) > 0 ? (downloadUrlCache.get(id)?.url ?? null) : null,

    /**
     * Tells the address, and with `renewed` each new one before the last one ends, until the
     * returned function is called. Asks again after a failure; tells null when a few tries in a
     * row were refused.
     */
    follow(id: string, tell: (url: string | null) => void, renewed: boolean): () => void {
      let timer: unknown
      let followed = true
      let refusals = 0

      async function next() {
        await visible()
        if (!followed) return
        let waitMs = RETRY_MS
        try {
          const url = await getAttachmentDownloadUrl(id)
          refusals = 0
          if (followed) tell(url)
          if (!renewed) return
          // A device whose clock is ahead would otherwise ask without a pause.
          waitMs = Math.max(remainingMs(id) - RENEWAL_LEAD_MS, RETRY_MS)
        } catch (error) {
          if (error instanceof AttachmentError && error.status !== null) {
            // One try follows the bad news: a writer who got no answer attaches only about then.
            if (error.isFinal && refusals > RETRIES_AFTER_REFUSAL_MS.length) return
            const soon = RETRIES_AFTER_REFUSAL_MS[refusals++]
            if (!soon && followed) tell(null)
            waitMs = soon ?? RETRY_MS
          }
        }
        if (followed) timer = clock.setTimeout(() => void next(), waitMs)
      }

      void next()
      return () => {
        followed = false
        clock.clearTimeout(timer)
      }
    },

    forget(): void {
      for (const id of downloadUrlCache.keys()) drop(id)
      running.clear()
    },
  }
}
