import { type SyntheticEvent, useId } from 'react'
import { useTranslation } from 'react-i18next'
import { useIdentityMe } from '#core/cache/identity.ts'
import type { Persona } from '#core/persona/model.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { CodeBoxes } from '#ui/controls/CodeBoxes.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { PinnedFooter } from '#ui/screen/PinnedFooter.tsx'
import { ScreenFooter } from '#ui/screen/ScreenFooter.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { MutedText, SecondaryText } from '#ui/text/StyledText.tsx'
import type { DeletionSteps } from './use-deletion-steps.ts'

const WORDING = {
  guardian: { submit: 'deletion.confirmFamily', question: 'deletion.sureBodyFamily' },
  practitioner: {
    submit: 'deletion.confirmPractitioner',
    question: 'deletion.sureBodyPractitioner',
  },
  account: { submit: 'deletion.confirm', question: 'deletion.sureBody' },
} as const

interface CodeStepProps {
  persona: Persona
  /** Another persona of the account is left. */
  otherStays: boolean
  steps: DeletionSteps
}

export function CodeStep({ persona, otherStays, steps }: CodeStepProps) {
  const { t } = useTranslation('settings')
  const phone = useIdentityMe().data?.phone
  const formId = useId()
  const { code, devCode, error, isScheduling } = steps
  const wording = WORDING[otherStays ? persona : 'account']

  const ask = (event: SyntheticEvent) => {
    event.preventDefault()
    steps.setConfirming(true)
  }

  return (
    <>
      <form
        id={formId}
        noValidate
        onSubmit={ask}
        className="flex-1 space-y-4 px-gutter pb-6 pt-3 text-center"
      >
        <SecondaryText>
          {t('deletion.otpSub')}
          <bdi dir="ltr" className="block font-bold text-text">
            {phone}
          </bdi>
        </SecondaryText>
        <CodeBoxes
          label={t('deletion.otpAria')}
          code={code}
          onType={steps.type}
          disabled={isScheduling}
          invalid={error === 'wrong_code' || error === 'code_expired'}
          takesFocus={steps.entries === 1}
        />
        {devCode && (
          <MutedText>
            {t('deletion.devCode')}{' '}
            <bdi
              dir="ltr"
              data-testid="deletion-dev-code"
              className="select-all font-mono font-bold"
            >
              {devCode}
            </bdi>
          </MutedText>
        )}
        {error && (
          <Notice tone="warning" role="alert">
            {t(`deletion.err.${error}`)}
          </Notice>
        )}
        <AppButton variant="text" size="sm" onClick={() => void steps.resend()}>
          {t('deletion.resend')}
        </AppButton>
        <MutedText>{t('deletion.otpFoot')}</MutedText>
      </form>
      <ScreenFooter>
        <PinnedFooter>
          <AppButton
            type="submit"
            form={formId}
            variant="danger"
            size="lg"
            block
            busy={isScheduling}
            disabled={!steps.isComplete}
          >
            {t(wording.submit)}
          </AppButton>
        </PinnedFooter>
      </ScreenFooter>
      <ConfirmSheet
        open={steps.isConfirming}
        onOpenChange={steps.setConfirming}
        title={t('deletion.sureTitle')}
        description={t(wording.question)}
        points={[t('deletion.surePoint1'), t('deletion.surePoint2')]}
        confirmLabel={t('deletion.sureYes')}
        cancelLabel={t('deletion.keep')}
        busy={isScheduling}
        onConfirm={() => void steps.confirm()}
      />
    </>
  )
}
