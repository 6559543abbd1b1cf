import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { TermsReadFailed } from '#account/legal/TermsReadFailed.tsx'
import { dirForLanguage } from '#core/language/language-rules.ts'
import { fetchLegalText, type LegalBlock } from './legal-text.ts'

interface LegalServerTextProps {
  address: string
  /** Of the text, not of the page around it. */
  language: string
}

export function LegalServerText({ address, language }: LegalServerTextProps) {
  const { t } = useTranslation()
  const [attempt, setAttempt] = useState(0)
  const [result, setResult] = useState<{ of: string; blocks: LegalBlock[] | 'failed' }>()
  const wanted = `${attempt} ${address}`

  useEffect(() => {
    let isWanted = true
    const keep = (blocks: LegalBlock[] | 'failed') => {
      if (isWanted) setResult({ of: wanted, blocks })
    }
    fetchLegalText(address).then(keep, () => keep('failed'))
    return () => {
      isWanted = false
    }
  }, [address, wanted])

  if (result?.of !== wanted) return <p role="status">{t('states.loading')}</p>
  const { blocks } = result
  if (blocks === 'failed') return <TermsReadFailed boxed onRetry={() => setAttempt(attempt + 1)} />
  return (
    <article
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it has no control, yet keys must scroll it.
      tabIndex={0}
      lang={language}
      dir={dirForLanguage(language)}
      className="flex flex-col gap-3 outline-offset-4 [overflow-wrap:anywhere]"
    >
      {blocks.map(({ kind, text }, index) =>
        kind === 'heading' ? (
          // biome-ignore lint/suspicious/noArrayIndexKey: the blocks of one text never move.
          <h2 key={index} className="pt-3 text-lead font-bold text-heading">
            {text}
          </h2>
        ) : (
          // biome-ignore lint/suspicious/noArrayIndexKey: as above.
          <p key={index}>{text}</p>
        ),
      )}
    </article>
  )
}
