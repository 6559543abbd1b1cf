import { useEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { GrowthPermissions, type PractitionerPersona } from '#skills/growth/permissions.ts'
import { discardDrafts, type PlacedDraft, useDrafts } from '#skills/step/practitioner/drafts.ts'
import { Notice } from '#ui/status/Notice.tsx'

interface UnsentTextsProps {
  profileId: string
  /** Null until it is known, and once the access has ended. */
  persona: PractitionerPersona | null
  isLost: boolean
  /** A step's sheet shows its own forms. */
  isSheetOpen: boolean
}

/** What this practitioner has written about the child, and may not send any more. */
export function UnsentTexts({ profileId, persona, isLost, isSheetOpen }: UnsentTextsProps) {
  const { t } = useTranslation('skills')
  const [texts, setTexts] = useState<readonly string[]>([])
  const drafts = useDrafts()
  const notice = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (!isLost && (!persona || isSheetOpen)) return
    // What is on its way may still arrive.
    const isRefused = ({ branch, right, isSending, text, ...draft }: PlacedDraft) =>
      draft.profileId === profileId &&
      !isSending &&
      text.trim() !== '' &&
      !(persona && GrowthPermissions(persona, branch)[right])
    const refused = [...drafts.values()].filter(isRefused)
    if (refused.length === 0) return
    setTexts((before) => [...new Set([...before, ...refused.map(({ text }) => text.trim())])])
    discardDrafts(isRefused)
  }, [profileId, persona, isLost, isSheetOpen, drafts])
  useEffect(() => {
    if (texts.length > 0) notice.current?.scrollIntoView({ block: 'nearest' })
  }, [texts])

  if (texts.length === 0) return null
  return (
    <Notice ref={notice} tone="warning" role="status">
      {t('practitioner.client.unsent')}
      {texts.map((text) => (
        <p key={text} dir="auto" className="mt-1 whitespace-pre-line [overflow-wrap:anywhere]">
          {text}
        </p>
      ))}
    </Notice>
  )
}
