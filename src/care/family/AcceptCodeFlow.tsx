import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation } from 'react-router'
import { professionLabel } from '#account/licence/specialties.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { NameFace } from '#ui/avatar/NameFace.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { Eyebrow, MutedText, SectionTitle } from '#ui/text/StyledText.tsx'
import { toast } from '#ui/toast.ts'
import { familyCareApi } from '../api/clients.ts'
import { careErrorText } from '../api/errors.ts'
import { type CareChild, type CarePractitioner, DEFAULT_CARE_ACCESS } from '../api/records.ts'
import { readCodeFromHash } from '../code.ts'
import { CareCodeEntry } from '../shared/CareCodeEntry.tsx'
import { CareStep, PinnedButton } from '../shared/CareStep.tsx'
import { type Connect, prepareConnecting } from '../shared/connecting.ts'
import { useCareCall } from '../shared/use-care-call.ts'
import { AccessFormNotes, CareAccessForm, isAccessChoiceComplete } from './CareAccessForm.tsx'
import { CareVerifiedMark } from './CareVerifiedMark.tsx'
import { allowsTheSame, forgetFamilyCare } from './connections.ts'

interface Invitation {
  code: string
  practitioner: CarePractitioner
  connect: Connect
}

interface AcceptCodeFlowProps {
  child: CareChild
  onDone: () => void
  /** In the place of `onDone`, where the access that stands is not the one in the form. */
  onShowConnection: (connectionId: string) => void
}

/** The family enters a practitioner's code, sees whose it is, and decides the access. */
export function AcceptCodeFlow({ child, onDone, onShowConnection }: AcceptCodeFlowProps) {
  const { t } = useTranslation('care')
  const { t: auth } = useTranslation('auth')
  const [linkedCode] = useState(readCodeFromHash(useLocation().hash) ?? '')
  const [invitation, setInvitation] = useState<Invitation | null>(null)
  const [access, setAccess] = useState(DEFAULT_CARE_ACCESS)
  const [narrowing, setNarrowing] = useState(false)
  const { isBusy, error, clearError, run } = useCareCall()

  const lookAt = (code: string) =>
    run(
      () => familyCareApi.preview(code),
      ({ practitioner }) => {
        const connect = prepareConnecting(
          () => familyCareApi.connections(child.childRef),
          (connection) => connection.practitioner?.uid === practitioner.uid,
        )
        setInvitation({ code, practitioner, connect })
        setAccess({ ...DEFAULT_CARE_ACCESS, label: professionLabel(auth, practitioner.profession) })
      },
    )

  if (!invitation) {
    return (
      <CareStep key="entry" title={t('accept.title')} intro={t('accept.intro')} onBack={onDone}>
        <CareCodeEntry
          pinned
          label={t('accept.fieldLabel')}
          submitLabel={t('accept.check')}
          initialCode={linkedCode}
          busy={isBusy}
          error={error && careErrorText(t, error, 'family')}
          onSubmit={(code) => void lookAt(code)}
        />
      </CareStep>
    )
  }

  const { code, practitioner, connect } = invitation
  const name = practitioner.displayName ?? t('family.someTherapist')
  const profession = professionLabel(auth, practitioner.profession)
  const names = { name: isolated(name), child: isolated(child.displayName) }
  const isComplete = isAccessChoiceComplete(access, narrowing)

  const accept = () =>
    run(
      () => connect(() => familyCareApi.accept(code, child, access)).finally(forgetFamilyCare),
      (connection) => {
        if (allowsTheSame(connection.access, access)) {
          toast.success(t('accept.done', names))
          onDone()
        } else {
          // An attempt that seemed to fail had arrived, and the form has been changed since.
          toast.warning(t('accept.doneOtherwise', names), { duration: 12_000 })
          onShowConnection(connection.id)
        }
      },
    )

  function backToEntry() {
    setInvitation(null)
    clearError()
  }

  return (
    <CareStep key="offer" title={t('accept.offerTitle')} onBack={backToEntry}>
      <Card className="grid gap-3">
        <div className="flex items-center gap-3">
          <NameFace name={name} letters={1} size={54} />
          <div className="min-w-0">
            <Eyebrow>{t('accept.whoOverline')}</Eyebrow>
            <div className="flex flex-wrap items-center gap-x-2">
              <SectionTitle className="[overflow-wrap:anywhere]">
                <bdi>{name}</bdi>
              </SectionTitle>
              {practitioner.verified && <CareVerifiedMark />}
            </div>
            {profession && (
              <MutedText>
                <bdi>{profession}</bdi>
              </MutedText>
            )}
          </div>
        </div>
        <p className="text-text-secondary">{t('accept.wants', names)}</p>
      </Card>
      <CareAccessForm
        access={access}
        onChange={setAccess}
        narrowing={narrowing}
        onNarrowingChange={setNarrowing}
      />
      <AccessFormNotes child={child} error={error} narrowingEmpty={!isComplete} />
      <PinnedButton busy={isBusy} disabled={!isComplete} onClick={() => void accept()}>
        {t('accept.connect')}
      </PinnedButton>
    </CareStep>
  )
}
