/*
 * Draws a controlled tick box labelled with the translated `terms.check` text. The tick is held by
 * the caller, and `viewer` goes to the links in the label, not to the box.
 */
import { useTranslation } from 'react-i18next'
import { Checkbox } from '#ui/controls/Checkbox.tsx'
import { LegalText } from './LegalText.tsx'
import type { LegalViewer } from './legal-route.ts'

interface ConsentCheckboxProps {
  checked: boolean
  onChange: (checked: boolean) => void
  viewer: LegalViewer
  disabled?: boolean
}

/** "I have read and accept …", with both documents as links. */
export function ConsentCheckbox({ viewer, ...box }: ConsentCheckboxProps) {
  const { t } = useTranslation('auth')
  return (
    <Checkbox {...box}>
      <LegalText text={t('terms.check')} viewer={viewer} />
    </Checkbox>
  )
}
