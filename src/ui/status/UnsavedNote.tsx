import { useTranslation } from 'react-i18next'
import { Notice } from './Notice.tsx'

/** Over a form that holds what was typed at an earlier opening. */
export function UnsavedNote({ isShown }: { isShown: boolean }) {
  const { t } = useTranslation()
  return isShown && <Notice tone="warning">{t('states.unsaved')}</Notice>
}
