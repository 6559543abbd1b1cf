import { Textarea } from '#ui/controls/Textarea.tsx'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import { skillsApi } from '../../api/skills-api.ts'
import { useGrowthText } from '../../growth/growth-text.ts'
import { readPathAgain } from '../../growth/keys.ts'
import { useAccessToldWrite } from '../../growth/persona.ts'
import { addingNote } from '../writes.ts'
import { type DraftPlace, draftSubject, drafts } from './drafts.ts'
import { PanelFrame } from './PanelFrame.tsx'

const maxPractitionerNote = 500

interface StepNotePanelProps {
  place: DraftPlace
  /** Why nothing can be written here any more. */
  refusal: string | null
  onDone(): void
  onCancel(): void
}

export function StepNotePanel(props: StepNotePanelProps) {
  const { place, refusal, onDone, onCancel } = props
  const { t } = useGrowthText()
  const toldWrite = useAccessToldWrite()
  const subject = draftSubject('note', place)
  const draft = drafts.useForm(subject)
  const text = draft.text.trim()
  const textNow = () => drafts.formOf(subject).text.trim()
  const note = useWrite<unknown, string>(subject, {
    failed: t('growth.step.failed'),
    holds: textNow,
    onSaved({ carries, isWanted }) {
      toast.success(t('practitioner.note.saved'))
      // After a note that was given up and arrives all the same, another one may stand here.
      if (textNow() !== carries) return
      drafts.discard(subject)
      if (isWanted) onDone()
    },
  })

  return (
    <PanelFrame
      title={t('practitioner.note.title')}
      intro={t('practitioner.note.intro')}
      problem={refusal ?? note.problem}
      sendLabel={t('practitioner.note.save')}
      canSend={text !== '' && !refusal}
      isSending={note.isBusy}
      onSend={() =>
        void note.write({
          ...toldWrite(addingNote(skillsApi, place, text)),
          refresh: async () => void readPathAgain(),
        })
      }
      onCancel={() => {
        drafts.discard(subject)
        note.discard()
        onCancel()
      }}
    >
      <Textarea
        aria-label={t('practitioner.note.title')}
        rows={4}
        maxLength={maxPractitionerNote}
        readOnly={note.isStill || refusal !== null}
        value={draft.text}
        onChange={({ target }) =>
          drafts.change(subject, { text: target.value.slice(0, maxPractitionerNote) })
        }
      />
    </PanelFrame>
  )
}
