import { type ChildFormValue, childFormToPerson } from '#account/child/child-form.ts'
import type { NewPerson, Person } from '#account/child/records.ts'
import { useWrite } from '#ui/use-write.ts'
import { ChildStep } from './ChildStep.tsx'
import { changeChild, forgetChild } from './kept-child.ts'
import { childProblem, childWrite, OWN_CHILD, onChildSaved } from './save-child.ts'

/** The last step of a registration, for whoever was signed in before their child was saved. */
export function KeptChildStep({ form }: { form: ChildFormValue }) {
  const saving = useWrite<Person, NewPerson>(OWN_CHILD, {
    says: childProblem,
    onSaved: onChildSaved,
  })
  function send() {
    const child = childFormToPerson(form)
    if (child) void saving.write(childWrite(child))
  }
  return (
    <ChildStep
      state={{ busy: saving.isStill, error: saving.problem, isExpired: false }}
      value={form}
      isSent={saving.carries !== undefined && !saving.hasFailed}
      onChange={(changes) => {
        changeChild(changes)
        saving.discard()
      }}
      onContinue={send}
      onSkip={forgetChild}
    />
  )
}
