/*
 * Gives components a function that names an evidence kind in the user's language.
 */
import { useTranslation } from 'react-i18next'
import type { EvidenceKind } from '../care-plan/records.ts'
import '../texts.ts'

export function useEvidenceKindLabel(): (kind: EvidenceKind) => string {
  const { t } = useTranslation('skills')
  return (kind) => t(`evidence.kind.${kind}`)
}
