import { Check } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { AssistantProfileApi } from '#core/account/assistant-profile.ts'
import type { Language } from '#core/config/profile.ts'
import { currentLanguage, setLanguage, textsIn } from '#core/language/language.ts'
import { dirForLanguage } from '#core/language/language-rules.ts'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { toast } from '#ui/toast.ts'
import { SettingsSheet, type SheetProps } from '../page/SettingsSheet.tsx'

const OPTIONS = [
  { language: 'en', labelKey: 'v1.langOptionEn', subKey: 'v1.langOptionEnSub' },
  { language: 'fa', labelKey: 'v1.langOptionFa', subKey: 'v1.langOptionFaSub' },
] as const

function choose(language: Language): void {
  if (language === currentLanguage()) return
  setLanguage(language)
  // Sends nothing for a practitioner. What fails here, the next start tells the assistant again.
  AssistantProfileApi.setPreferences(language).catch(() => {})
  toast.success(textsIn(language, 'settings')('v1.langToast'), { id: 'language' })
}

export function LanguageSheet(sheet: SheetProps) {
  const { t, i18n } = useTranslation('settings')
  return (
    <SettingsSheet {...sheet} title={t('v1.rowLang')} note={t('v1.langNote')}>
      <ListGroup>
        {OPTIONS.map(({ language, labelKey, subKey }) => {
          const isChosen = language === i18n.language
          return (
            <ListRow
              key={language}
              lang={language}
              dir={dirForLanguage(language)}
              aria-pressed={isChosen}
              title={t(labelKey)}
              caption={t(subKey)}
              trailing={isChosen && <Check aria-hidden="true" className="text-sage-text" />}
              chevron={false}
              className={isChosen ? 'bg-sage-tint hover:bg-sage-tint' : undefined}
              onClick={() => choose(language)}
            />
          )
        })}
      </ListGroup>
    </SettingsSheet>
  )
}
