import { useCallback } from 'react'
import { useTranslation } from 'react-i18next'
import { samePersonCheck } from '#core/session/same-person.ts'
import { toast } from '#ui/toast.ts'
import type { AssessmentResult } from '../api/records.ts'
import { skillsApi } from '../api/skills-api.ts'
import '../texts.ts'

/** Long enough to read a sentence and to reach "Undo". */
const SHOWN_MS = 6000

/** Says that a write was saved, and offers to take it back. */
export function useSavedToast(profileId: string) {
  const { t } = useTranslation('skills')
  return useCallback(
    ({ familySummary, seq }: AssessmentResult, afterUndo: () => void) => {
      async function undo(eventSeq: number) {
        const isSamePerson = samePersonCheck()
        const isUndone = await skillsApi.retract(profileId, eventSeq).then(
          () => true,
          () => false,
        )
        if (!isSamePerson()) return
        if (isUndone) {
          toast.success(t('growth.toast.undone'))
          afterUndo()
        } else toast.error(t('growth.toast.undoFailed'))
      }
      toast.success(familySummary || t('growth.toast.saved'), {
        duration: SHOWN_MS,
        action:
          seq === null
            ? undefined
            : { label: t('growth.toast.undo'), onClick: () => void undo(seq) },
      })
    },
    [profileId, t],
  )
}
