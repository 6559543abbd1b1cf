import type { Language } from '#core/config/profile.ts'
import type { Clock } from '#core/page/clock.ts'

const RETRY_MS = 20_000
const MOST_ATTEMPTS = 5

/** The two places that know a language: this device, and the assistant. */
export interface LanguageSides {
  clock: Clock
  storedLanguage(): Language | null
  currentLanguage(): Language
  setLanguage(language: Language): void
  getPreferences(): Promise<{ locale?: Language }>
  setPreferences(locale: Language): Promise<unknown>
}

async function agree(sides: LanguageSides, isStopped: () => boolean): Promise<void> {
  const { locale } = await sides.getPreferences()
  if (isStopped()) return
  // Looked up only now: the person may have chosen meanwhile.
  const stored = sides.storedLanguage()
  const language = stored ?? locale ?? sides.currentLanguage()
  if (!stored && locale) sides.setLanguage(locale)
  if (language !== locale) await sides.setPreferences(language)
}

/**
 * Lets the assistant and the client speak the same language. What somebody has chosen on this device
 * wins, then what the assistant knows. Returns how to stop.
 */
export function syncAssistantLanguage(sides: LanguageSides, onAgreed: () => void): () => void {
  let isStopped = false
  let failures = 0
  let timer: unknown

  async function attempt(): Promise<void> {
    try {
      await agree(sides, () => isStopped)
      if (!isStopped) onAgreed()
    } catch {
      failures++
      if (!isStopped && failures < MOST_ATTEMPTS) {
        timer = sides.clock.setTimeout(() => void attempt(), RETRY_MS)
      }
    }
  }
  void attempt()

  return () => {
    isStopped = true
    sides.clock.clearTimeout(timer)
  }
}
