import { useTranslation } from 'react-i18next'
import { Notice } from './Notice.tsx'

/** Says above a form that what was typed at an earlier opening is not saved yet. */
export function UnsavedNote({ isShown }: { isShown: boolean }) {
  const { t } = useTranslation()
  return isShown && <Notice tone="warning">{t('states.unsaved')}</Notice>
}
