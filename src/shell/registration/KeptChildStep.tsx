import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { type ChildFormValue, childFormToPerson } from '#account/child/child-form.ts'
import { isAsTyped } from '#account/child/identity.ts'
import type { Person, PersonChanges } from '#account/child/records.ts'
import { useWrite } from '#ui/use-write.ts'
import { ChildStep } from './ChildStep.tsx'
import { changeChild, forgetChild } from './kept-child.ts'
import { childNotSaved, childWrite, OWN_CHILD, onChildSaved } from './save-child.ts'

/** The last step of a registration, for whoever was signed in before their child was saved. */
export function KeptChildStep({ form }: { form: ChildFormValue }) {
  const { t } = useTranslation('auth')
  const navigate = useNavigate()
  const child = childFormToPerson(form)
  const saving = useWrite<Person, PersonChanges>(OWN_CHILD, {
    about: t('child.barTitle'),
    path: '/journey',
    failed: childNotSaved,
    // What is half corrected was not sent either.
    holds: () => child ?? {},
    onSaved(saved) {
      onChildSaved(saved)
      // There the family finds what it has corrected since.
      if (!isAsTyped(saved.result, saved.carries)) void navigate('/journey')
    },
  })
  return (
    <ChildStep
      state={{
        busy: saving.isStill,
        error: saving.problem,
        isUnsure: saving.isUnsure,
        isExpired: false,
      }}
      value={form}
      onChange={(changes) => {
        changeChild(changes)
        if (saving.hasFailed) saving.discard()
      }}
      onContinue={() => void (child && saving.write(childWrite(child)))}
      canSkip
      onSkip={() => {
        saving.discard()
        forgetChild()
      }}
    />
  )
}
