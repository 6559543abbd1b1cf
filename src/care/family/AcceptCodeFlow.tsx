import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation } from 'react-router'
import { professionLabel } from '#account/licence/specialties.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { NameFace } from '#ui/avatar/NameFace.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { Eyebrow, MutedText, SectionTitle } from '#ui/text/StyledText.tsx'
import { toast } from '#ui/toast.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import { useWrite } from '#ui/use-write.ts'
import { familyCareApi } from '../api/clients.ts'
import { careErrorText, careFailureText } from '../api/errors.ts'
import {
  allowsTheSame,
  type CareAccess,
  type CareChild,
  type CareConnection,
  type CarePractitioner,
  DEFAULT_CARE_ACCESS,
} from '../api/records.ts'
import { readCodeFromHash } from '../code.ts'
import { CareCodeEntry } from '../shared/CareCodeEntry.tsx'
import { CareStep, PinnedButton } from '../shared/CareStep.tsx'
import { connecting, explainUsed } from '../shared/care-writes.ts'
import { useCareCall } from '../shared/use-care-call.ts'
import { AccessFormNotes, CareAccessForm, isAccessChoiceComplete } from './CareAccessForm.tsx'
import { CareVerifiedMark } from './CareVerifiedMark.tsx'
import { forgetFamilyCare } from './connections.ts'

interface Invitation {
  code: string
  practitioner: CarePractitioner
}

/** What was sent with a code, and to whom: the answer may not say it. */
type Offer = CareAccess & Invitation

interface AcceptCodeFlowProps {
  child: CareChild
  onDone: () => void
  /** Called in place of `onDone` when the access that stands is not the one in the form. */
  onShowConnection: (connectionId: string) => void
}

/** The family enters a practitioner's code, sees whose it is, and decides the access. */
export function AcceptCodeFlow({ child, onDone, onShowConnection }: AcceptCodeFlowProps) {
  const { t } = useTranslation('care')
  const { t: auth } = useTranslation('auth')
  const childName = isolated(child.displayName)
  const nameOf = ({ displayName }: CarePractitioner) => displayName ?? t('family.someTherapist')
  const [linkedCode] = useState(readCodeFromHash(useLocation().hash) ?? '')
  const [invitation, setInvitation] = useState<Invitation | null>(null)
  const [chosen, setChosen] = useState<CareAccess | null>(null)
  const [narrowing, setNarrowing] = useState(false)
  const { isBusy, error, clearError, run } = useCareCall()
  const isHere = useIsShown()
  /** Whoever went back and looked at the same code again waits for it as well. */
  const isAwaited = ({ code }: Offer) => isHere.current && code === invitation?.code
  const namesIn = ({ practitioner }: Offer) => ({
    name: isolated(nameOf(practitioner)),
    child: childName,
  })

  const connection = useWrite<CareConnection, Offer>(`care code ${invitation?.code}`, {
    failed: (failure) => careFailureText(t, failure, 'family'),
    holds: (): Offer | undefined => connection.carries && { ...connection.carries, ...access },
    onSaved({ carries }) {
      toast.success(t('accept.done', namesIn(carries)))
      if (isAwaited(carries)) onDone()
    },
    onEarlier({ result, carries }) {
      toast.warning(t('accept.doneOtherwise', namesIn(carries)), {
        duration: Number.POSITIVE_INFINITY,
      })
      if (isAwaited(carries)) onShowConnection(result.id)
      return true
    },
  })

  const profession = professionLabel(auth, invitation?.practitioner.profession)
  // Whoever left while an offer was sent finds it here again, and may send it once more.
  const access = chosen ?? connection.carries ?? { ...DEFAULT_CARE_ACCESS, label: profession }

  const lookAt = (code: string) =>
    run(
      () => familyCareApi.preview(code).catch(explainUsed(code)),
      ({ practitioner }) => {
        setInvitation({ code, practitioner })
        setChosen(null)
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

  const { code, practitioner } = invitation
  const name = nameOf(practitioner)
  const names = { name: isolated(name), child: childName }
  const shown = (connection.isStill && connection.carries) || access
  const isComplete = isAccessChoiceComplete(shown, narrowing)

  function connect() {
    void connection.write(
      connecting({
        code,
        carries: { ...access, code, practitioner },
        send: () => familyCareApi.accept(code, child, access),
        read: () => familyCareApi.connections(child.childRef),
        isOfThisCode: (one) =>
          one.practitioner?.uid === practitioner.uid && allowsTheSame(one.access, access),
        refresh: forgetFamilyCare,
      }),
    )
  }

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
        access={shown}
        onChange={setChosen}
        narrowing={narrowing}
        onNarrowingChange={setNarrowing}
        isStill={connection.isStill}
      />
      <AccessFormNotes child={child} problem={connection.problem} narrowingEmpty={!isComplete} />
      <PinnedButton busy={connection.isBusy} disabled={!isComplete} onClick={connect}>
        {t('accept.connect')}
      </PinnedButton>
    </CareStep>
  )
}
