/*
 * Gives the words for a failed search as plain text, with no element around them.
 */
import { useTranslation } from 'react-i18next'

export function SearchFailedText() {
  const { t } = useTranslation()
  return t('states.searchFailed')
}
