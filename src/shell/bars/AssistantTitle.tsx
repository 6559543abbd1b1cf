import { useTranslation } from 'react-i18next'
import { BrandRoundMark } from '#ui/brand/BrandRoundMark.tsx'
import { BarTitle } from './BarTitle.tsx'
import '../texts.ts'

/** The title above the talk with the assistant. */
export function AssistantTitle() {
  const { t } = useTranslation()
  const { t: chat } = useTranslation('chat')
  return (
    <>
      <BrandRoundMark className="text-[40px]" />
      <BarTitle title={t('brand.name')} subtitle={chat('window.aiSubtitle')} isLarge />
    </>
  )
}
