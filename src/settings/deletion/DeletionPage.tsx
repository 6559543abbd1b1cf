import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate } from 'react-router'
import { addTexts } from '#core/language/language.ts'
import { leaveThroughHistory } from '#core/navigation/back-stack.ts'
import { usePersonas } from '#core/persona/active-persona.ts'
import type { Persona } from '#core/persona/model.ts'
import en from '#i18n/settings/deletion.en.ts'
import fa from '#i18n/settings/deletion.fa.ts'
import { fieldsOf } from '#lib/readers.ts'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { statusBarRoom } from '#ui/screen/status-bar-room.ts'
import '../texts.ts'
import { CodeStep } from './CodeStep.tsx'
import { ExplainStep } from './ExplainStep.tsx'
import { PendingDeletionBanner } from './PendingDeletionBanner.tsx'
import { deletionRowLabelKey } from './pending-deletions.ts'
import { useDeletionSteps } from './use-deletion-steps.ts'
import { useOtherStays } from './use-pending-deletion.ts'

addTexts('settings', { en, fa })

export function DeletionPage() {
  const isPractitioner = useLocation().pathname.startsWith('/practitioner')
  const persona = isPractitioner ? 'practitioner' : 'guardian'
  // A code typed for one persona must never delete the other.
  return <PersonaDeletion key={persona} persona={persona} />
}

function PersonaDeletion({ persona }: { persona: Persona }) {
  const { t } = useTranslation('settings')
  const navigate = useNavigate()
  const isOnly = usePersonas().personas.every((held) => held === persona)
  const otherStays = useOtherStays(persona)
  const settingsPath = persona === 'practitioner' ? '/practitioner/settings' : '/settings'
  const entry = fieldsOf(useLocation().state)
  const openSettings = () => void navigate(settingsPath, { replace: true })
  const goBack = (entries: number) => leaveThroughHistory(() => void navigate(-entries))

  /** Leaves no entry of this page behind: Back would lead to it from the settings. */
  function leave(): void {
    const isAtCode = entry.step === 'code'
    if (entry.fromSettings) goBack(isAtCode ? 2 : 1)
    else if (isAtCode) {
      addEventListener('popstate', openSettings, { once: true })
      goBack(1)
    } else openSettings()
  }
  const steps = useDeletionSteps(persona, leave)
  const { step } = steps

  return (
    <main className={`mx-auto flex w-full max-w-[40rem] flex-col ${statusBarRoom(settingsPath)}`}>
      <ScreenHeader
        title={t(step === 'code' ? 'deletion.otpTitle' : deletionRowLabelKey(persona, otherStays))}
        backLabel={t('deletion.back')}
        onBack={step === 'code' ? steps.backToExplanation : leave}
      />
      {step === 'pending' && <PendingDeletionBanner persona={persona} className="mx-gutter mt-3" />}
      {step === 'explain' && (
        <ExplainStep
          persona={persona}
          other={otherStays ? 'stays' : isOnly ? 'none' : 'goes'}
          onContinue={steps.goToCode}
          onKeep={leave}
        />
      )}
      {step === 'code' && <CodeStep persona={persona} otherStays={otherStays} steps={steps} />}
    </main>
  )
}
