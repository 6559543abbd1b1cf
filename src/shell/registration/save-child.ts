import i18next from 'i18next'
import { isAsTyped, offerCorrection } from '#account/child/identity.ts'
import { journeyApi } from '#account/child/journey-api.ts'
import type { NewPerson, Person, PersonChanges } from '#account/child/records.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { setJourneyResume } from '#core/shell-state/journey-resume.ts'
import type { Saved, Write } from '#core/writes/create-writes.ts'
import { writes } from '#core/writes/writes.ts'
import { toast } from '#ui/toast.ts'
import { forgetChild, isChildKept } from './kept-child.ts'
import './texts.ts'

/** The subject of the write: a family has one child. */
export const OWN_CHILD = 'own child'

export const childWrite = (child: NewPerson): Write<Person, void, PersonChanges> => ({
  carries: child,
  second: 'nothing',
  send: () => journeyApi.createPerson(child),
  // This also finds a child that was not typed here: the family needs no other.
  find: async () => (await journeyApi.myPersons())[0],
})

export function onChildSaved({ result, carries }: Saved<Person, PersonChanges>): void {
  if (isAsTyped(result, carries)) setJourneyResume(result.id)
  else offerCorrection(result, carries)
  forgetChild()
  // The home may have asked for the children a moment too early.
  void queryClient.invalidateQueries()
}

/** Whoever has gone on to the home has no form any more. */
export const childNotSaved = () =>
  i18next.t(isChildKept() ? 'auth:child.notSaved' : 'auth:child.saveFailed')

/** Saves the child of an account that has just been opened. What goes wrong is said beside the form. */
export function saveFirstChild(child: NewPerson): void {
  void writes.write(OWN_CHILD, childWrite(child), {
    onSaved: (saved) => onChildSaved(saved as Saved<Person, PersonChanges>),
    onTrouble({ why }) {
      if (isChildKept()) return
      const text = why === 'refused' ? childNotSaved() : i18next.t('common:write.unsure')
      toast.error(text, { duration: 10_000 })
    },
  })
}
