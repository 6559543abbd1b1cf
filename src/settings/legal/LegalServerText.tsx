import { useTranslation } from 'react-i18next'
import { dirForLanguage } from '#core/language/language-rules.ts'
import { useLoader } from '#ui/screen/use-loader.ts'
import { Loaded } from '#ui/status/Loaded.tsx'
import { fetchLegalText } from './legal-text.ts'

interface LegalServerTextProps {
  address: string
  /** The language of the text, not of the page around it. */
  language: string
}

export function LegalServerText({ address, language }: LegalServerTextProps) {
  const { t } = useTranslation()
  const { t: auth } = useTranslation('auth')
  const read = () => fetchLegalText(address)
  const { data, ...loader } = useLoader(['legal-text', address], read)
  if (!data)
    return <Loaded {...loader} loading={t('states.loading')} failed={auth('terms.readFailed')} />
  return (
    <article
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it has no control, yet keys must scroll it.
      tabIndex={0}
      lang={language}
      dir={dirForLanguage(language)}
      className="flex flex-col gap-3 outline-offset-4 [overflow-wrap:anywhere]"
    >
      {data.map(({ kind, text }, index) =>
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
