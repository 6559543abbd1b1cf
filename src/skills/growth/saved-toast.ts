import i18next from 'i18next'
import { useCallback } from 'react'
import { useTranslation } from 'react-i18next'
import { writes } from '#core/writes/writes.ts'
import { toast } from '#ui/toast.ts'
import type { AssessmentResult } from '../api/records.ts'
import { skillsApi } from '../api/skills-api.ts'
import { stepSubjects, takingBack } from '../step/writes.ts'
import { useAccessLostHandler } from './persona.ts'
import '../texts.ts'

/** Long enough to read a sentence and to reach "Undo". */
const SHOWN_MS = 6000

/** Says that a write was saved, and offers to take it back. */
export function useSavedToast(profileId: string) {
  const { t } = useTranslation('skills')
  const handleAccessLost = useAccessLostHandler()
  return useCallback(
    ({ familySummary, seq }: AssessmentResult, afterUndo: () => void) => {
      const undo = (eventSeq: number) =>
        writes.write(
          stepSubjects.entry(profileId, eventSeq),
          takingBack(skillsApi, profileId, eventSeq),
          {
            onSaved() {
              toast.success(t('growth.toast.undone'))
              afterUndo()
            },
            onTrouble({ why, failure }) {
              const failed = t('growth.toast.undoFailed')
              toast.error(why === 'refused' ? failed : i18next.t('write.unsure'))
              handleAccessLost(failure)
            },
          },
        )
      toast.success(familySummary || t('growth.toast.saved'), {
        duration: SHOWN_MS,
        action:
          seq === null
            ? undefined
            : { label: t('growth.toast.undo'), onClick: () => void undo(seq) },
      })
    },
    [profileId, t, handleAccessLost],
  )
}
