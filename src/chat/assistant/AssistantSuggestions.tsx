import { useEffect, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import type { SuggestionKey } from './suggestions.ts'

interface AssistantSuggestionsProps {
  keys: readonly SuggestionKey[]
  onAsk: (text: string) => void
}

/** Questions to begin with. A press sends one; until the message shows, a second press does nothing. */
export function AssistantSuggestions({ keys, onAsk }: AssistantSuggestionsProps) {
  const { t } = useTranslation('chat')
  const isAsked = useRef(false)
  const isEmpty = keys.length === 0
  useEffect(() => {
    if (isEmpty) isAsked.current = false
  }, [isEmpty])

  if (isEmpty) return null
  const ask = (text: string) => {
    if (isAsked.current) return
    isAsked.current = true
    onAsk(text)
  }
  return (
    <fieldset
      aria-label={t('suggestions.label')}
      className="flex flex-none flex-wrap justify-center gap-2 px-gutter pb-2"
    >
      {keys.map((key) => (
        <AppButton key={key} size="sm" className="rounded-pill" onClick={() => ask(t(key))}>
          {t(key)}
        </AppButton>
      ))}
    </fieldset>
  )
}
