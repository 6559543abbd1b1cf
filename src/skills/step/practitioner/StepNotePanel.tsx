import { samePersonCheck } from '#core/session/same-person.ts'
import { Textarea } from '#ui/controls/Textarea.tsx'
import { toast } from '#ui/toast.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import { skillsApi } from '../../api/skills-api.ts'
import { useGrowthText } from '../../growth/growth-text.ts'
import { useGrowthLoader } from '../../growth/loader.ts'
import { useAccessLostHandler } from '../../growth/persona.ts'
import { addNoteOnce } from '../writes.ts'
import { type Draft, type DraftPlace, useDraft } from './drafts.ts'
import { PanelFrame } from './PanelFrame.tsx'

const maxPractitionerNote = 500

interface NoteDraft extends Draft {
  problem: 'failed' | 'unsure' | null
  /** The newest entry of the history when the note was first sent; null until then. */
  sentAfter: number | null
}

const EMPTY: NoteDraft = { text: '', isSending: false, problem: null, sentAfter: null }

interface StepNotePanelProps {
  place: DraftPlace
  /** Why nothing can be written here any more. */
  refusal: string | null
  onDone(): void
  onCancel(): void
}

export function StepNotePanel(props: StepNotePanelProps) {
  const { place, refusal, onDone, onCancel } = props
  const { profileId, nodeKey } = place
  const { t } = useGrowthText()
  const handleAccessLost = useAccessLostHandler()
  const isShown = useIsShown()
  const { draft, change, discard } = useDraft('note', place, EMPTY)
  const { state } = useGrowthLoader(
    () => skillsApi.timeline(profileId, nodeKey),
    [profileId, nodeKey],
  )
  const text = draft.text.trim()

  async function save(): Promise<void> {
    const isSamePerson = samePersonCheck()
    const known = state.status === 'ready' ? state.data.map(({ seq }) => seq) : []
    const sentAfter = draft.sentAfter ?? Math.max(-1, ...known)
    change({ isSending: true, problem: null, sentAfter })
    const attempt = { isInDoubt: draft.sentAfter !== null, isSamePerson }
    const outcome = await addNoteOnce(skillsApi, attempt, profileId, { nodeKey, text }, sentAfter)
    if (!isSamePerson()) return
    if (outcome.kind === 'saved') {
      discard()
      toast.success(t('practitioner.note.saved'))
      onDone()
      return
    }
    change({ isSending: false, problem: outcome.kind })
    if (!isShown.current) toast.error(t(`growth.step.${outcome.kind}`))
    handleAccessLost(outcome.failure)
  }

  return (
    <PanelFrame
      title={t('practitioner.note.title')}
      intro={t('practitioner.note.intro')}
      problem={refusal ?? (draft.problem && t(`growth.step.${draft.problem}`))}
      sendLabel={t('practitioner.note.save')}
      canSend={text !== '' && !refusal}
      isSending={draft.isSending}
      onSend={() => void save()}
      onCancel={() => {
        discard()
        onCancel()
      }}
    >
      <Textarea
        aria-label={t('practitioner.note.title')}
        rows={4}
        dir={draft.text ? 'auto' : undefined}
        maxLength={maxPractitionerNote}
        readOnly={draft.isSending || refusal !== null}
        value={draft.text}
        onChange={({ target }) => change({ text: target.value.slice(0, maxPractitionerNote) })}
      />
    </PanelFrame>
  )
}
