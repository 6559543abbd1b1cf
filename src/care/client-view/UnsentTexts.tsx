import { useEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useStore } from 'zustand'
import { writes } from '#core/writes/writes.ts'
import { GrowthPermissions, type PractitionerPersona } from '#skills/growth/permissions.ts'
import { drafts, placeOfDraft } from '#skills/step/practitioner/drafts.ts'
import { Notice } from '#ui/status/Notice.tsx'
import { WrittenText } from '#ui/text/WrittenText.tsx'

interface UnsentTextsProps {
  profileId: string
  /** Null until it is known, and once the access has ended. */
  persona: PractitionerPersona | null
  isLost: boolean
  /** While a step's sheet is open, it shows its own forms. */
  isSheetOpen: boolean
}

/** What this practitioner has written about the child, and may not send any more. */
export function UnsentTexts({ profileId, persona, isLost, isSheetOpen }: UnsentTextsProps) {
  const { t } = useTranslation('skills')
  const [texts, setTexts] = useState<readonly string[]>([])
  const unsent = drafts.useAll()
  const sent = useStore(writes.store, (state) => state.writes)
  const notice = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (!isLost && (!persona || isSheetOpen)) return
    // What is on its way may still arrive.
    const isOnItsWay = (subject: string) =>
      ['running', 'unsure'].includes(sent.get(subject)?.phase ?? '')
    function isRefused(subject: string): boolean {
      const { right, branch, ...place } = placeOfDraft(subject)
      const isAllowed = persona && GrowthPermissions(persona, branch)[right]
      return place.profileId === profileId && !isAllowed && !isOnItsWay(subject)
    }
    const refused = [...unsent].flatMap(([subject, { text }]) =>
      isRefused(subject) && text.trim() ? text.trim() : [],
    )
    if (refused.length === 0) return
    setTexts((before) => [...new Set([...before, ...refused])])
    drafts.discardSettled(isRefused)
  }, [profileId, persona, isLost, isSheetOpen, unsent, sent])
  useEffect(() => {
    if (texts.length > 0) notice.current?.scrollIntoView({ block: 'nearest' })
  }, [texts])

  if (texts.length === 0) return null
  return (
    <Notice ref={notice} tone="warning" role="status">
      {t('practitioner.client.unsent')}
      {texts.map((text) => (
        <WrittenText key={text} className="mt-1">
          {text}
        </WrittenText>
      ))}
    </Notice>
  )
}
