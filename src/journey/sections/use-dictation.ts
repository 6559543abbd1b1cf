import { useCallback, useEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { isInSight, onSightChange } from '#core/lock/in-sight.ts'
import { type DictationHandle, dictationSupported, startDictation } from '../dictation.ts'

export function useDictation() {
  const { i18n } = useTranslation()
  const [isSupported] = useState(dictationSupported)
  const [state, setState] = useState<'idle' | 'listening' | 'failed'>('idle')
  /** The dictation that is heard. One that was stopped can no longer be aborted, and may still send text. */
  const running = useRef<{ handle?: DictationHandle | null } | null>(null)

  const abort = useCallback(() => {
    running.current?.handle?.abort()
    running.current = null
    setState('idle')
  }, [])
  useEffect(() => abort, [abort])
  // Behind the lock or another app, nobody sees that the microphone is on, and nobody can end it.
  useEffect(() => onSightChange(() => isInSight() || abort()), [abort])

  function start(onText: (text: string) => void) {
    abort()
    const own: NonNullable<typeof running.current> = {}
    running.current = own
    const end = (next: typeof state, text = '') => {
      if (running.current !== own) return
      running.current = null
      setState(next)
      if (text) onText(text)
    }
    setState('listening')
    own.handle = startDictation(i18n.language, {
      onInterim: (text) => running.current === own && onText(text),
      onFinal: (text) => end('idle', text.trim()),
      onFailure: () => end('failed'),
    })
  }

  function stop() {
    running.current?.handle?.stop()
    setState('idle')
  }

  return { isSupported, state, start, stop, abort }
}

export type Dictation = ReturnType<typeof useDictation>
