import { Info } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useProfileNames } from '#journey/profile-names.ts'
import { Card } from '#ui/lists/Card.tsx'
import { useLoader } from '#ui/screen/use-loader.ts'
import { Loaded } from '#ui/status/Loaded.tsx'
import { SectionTitle } from '#ui/text/StyledText.tsx'
import { lumethApi } from '../api/lumeth-api.ts'
import { lumethKeys } from '../keys.ts'
import { type CompatibilityContext, compatibilitySentence } from './compatibility.ts'

interface CompatibilityBoxProps {
  windowId: string
  context: CompatibilityContext
  inProgress: boolean
}

/** What is worth knowing about this child in this home. None of it blocks anything. */
export function CompatibilityBox({ windowId, context, inProgress }: CompatibilityBoxProps) {
  const { t, i18n } = useTranslation('lumeth')
  const { choiceLabel } = useProfileNames()
  const read = () => lumethApi.compatibility(windowId)
  const { data: notes, ...loader } = useLoader(lumethKeys.compatibility(windowId), read)
  const sentences = new Set(
    notes?.map((note) => compatibilitySentence(note, context, t, choiceLabel, i18n.language)),
  )
  return (
    <Card tone="info" className="grid gap-2 text-small">
      <div>
        <SectionTitle className="text-body text-info-text">
          {t(inProgress ? 'care.compatTitleDuring' : 'care.compatTitle')}
        </SectionTitle>
        <p className="text-info-text">{t('care.compatIntro')}</p>
      </div>
      <Loaded {...loader} loading={null} failed={t('care.compatError')} />
      {notes?.length === 0 && <p>{t('care.compatNone')}</p>}
      {sentences.size > 0 && (
        <ul className="grid gap-1.5">
          {[...sentences].map((sentence) => (
            <li key={sentence} className="flex gap-2 [overflow-wrap:anywhere]">
              <Info aria-hidden="true" size={18} className="mt-0.5 flex-none text-info-text" />
              {sentence}
            </li>
          ))}
        </ul>
      )}
    </Card>
  )
}
