import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { GrowthPermissions, type PractitionerPersona } from '#skills/growth/permissions.ts'
import { discardDrafts, draftTexts } from '#skills/step/practitioner/drafts.ts'
import { Notice } from '#ui/status/Notice.tsx'

interface UnsentTextsProps {
  profileId: string
  /** Null until it is known. */
  persona: PractitionerPersona | null
  isLost: boolean
  /** A step's sheet shows its own forms. */
  isSheetOpen: boolean
}

/** What this practitioner has written about the child, and may not send any more. */
export function UnsentTexts({ profileId, persona, isLost, isSheetOpen }: UnsentTextsProps) {
  const { t } = useTranslation('skills')
  const [texts, setTexts] = useState<readonly string[]>([])
  useEffect(() => {
    if (!isLost && (!persona || isSheetOpen)) return
    const isRefused: Parameters<typeof draftTexts>[0] = ({ branch, right, ...draft }) =>
      draft.profileId === profileId &&
      (isLost || !(draft.isSending || (persona && GrowthPermissions(persona, branch)[right])))
    const refused = draftTexts(isRefused)
    if (refused.length === 0) return
    setTexts([...new Set(refused)])
    // That a child has gone is for the list of clients to confirm.
    if (!isLost) discardDrafts(isRefused)
  }, [profileId, persona, isLost, isSheetOpen])

  if (texts.length === 0) return null
  return (
    <Notice tone="warning" role="status">
      {t('practitioner.client.unsent')}
      {texts.map((text) => (
        <p key={text} dir="auto" className="mt-1 whitespace-pre-line [overflow-wrap:anywhere]">
          {text}
        </p>
      ))}
    </Notice>
  )
}
