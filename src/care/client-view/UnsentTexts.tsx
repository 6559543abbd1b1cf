import { useEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useStore } from 'zustand'
import { writes } from '#core/writes/writes.ts'
import { GrowthPermissions, type PractitionerPersona } from '#skills/growth/permissions.ts'
import {
  discardDrafts,
  draftSubject,
  type PlacedDraft,
  useDrafts,
} from '#skills/step/practitioner/drafts.ts'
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
  const drafts = useDrafts()
  const sent = useStore(writes.store, (state) => state.writes)
  const notice = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (!isLost && (!persona || isSheetOpen)) return
    // What is on its way may still arrive.
    const isOnItsWay = (draft: PlacedDraft) =>
      ['running', 'unsure'].includes(sent.get(draftSubject(draft.right, draft))?.phase ?? '')
    const isRefused = (draft: PlacedDraft) =>
      draft.profileId === profileId &&
      !isOnItsWay(draft) &&
      draft.text.trim() !== '' &&
      !(persona && GrowthPermissions(persona, draft.branch)[draft.right])
    const refused = [...drafts.values()].filter(isRefused)
    if (refused.length === 0) return
    setTexts((before) => [...new Set([...before, ...refused.map(({ text }) => text.trim())])])
    discardDrafts(isRefused)
  }, [profileId, persona, isLost, isSheetOpen, drafts, sent])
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
