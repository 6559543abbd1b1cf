import { useCallback, useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { fetchLegalCurrent } from './legal-client.ts'
import { type LegalCurrent, legalLanguage } from './legal-versions.ts'

export type LegalRead =
  { status: 'loading' | 'off' | 'failed' } | { status: 'on'; current: LegalCurrent }

export type LegalState = LegalRead & { reload: () => void }

const running = new Map<string, Promise<LegalRead>>()

/** Screens that ask at the same moment share one request, but never an earlier answer. */
export function readLegalCurrent(language: string): Promise<LegalRead> {
  const shared = running.get(language)
  if (shared) return shared
  const read = fetchLegalCurrent(language)
    .then(
      (answer): LegalRead =>
        answer.on ? { status: 'on', current: answer.current } : { status: 'off' },
    )
    // Nothing tries again by itself: the person can, and need not wait behind a spinner.
    .catch((): LegalRead => ({ status: 'failed' }))
    .finally(() => running.delete(language))
  running.set(language, read)
  return read
}

/** The published terms and privacy policy, as this screen has read them. */
export function useLegalCurrent(enabled = true): LegalState {
  const { i18n } = useTranslation()
  const language = legalLanguage(i18n.language)
  const [read, setRead] = useState<LegalRead>({ status: 'loading' })
  const [attempt, setAttempt] = useState(0)

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new attempt reads again.
  useEffect(() => {
    if (!enabled) return
    let isCurrent = true
    void readLegalCurrent(language).then((answer) => {
      if (isCurrent) setRead(answer)
    })
    return () => {
      isCurrent = false
    }
  }, [enabled, language, attempt])

  const reload = useCallback(() => {
    setRead({ status: 'loading' })
    setAttempt((count) => count + 1)
  }, [])

  return { ...read, reload }
}
