/*
 * Lets the family correct a child's identity, behind a button that swaps places with a form. What
 * is typed lives in `identities` and what is sent lives in the shared writes, both outside the
 * component, so either can outlast the form and make it open again. A save sends the touched
 * fields, checks the answer, discards the typed values it covers, passes the person to `onSaved`
 * and then closes the form, unless something is left to save.
 */
import { useQueryClient } from '@tanstack/react-query'
import { Pencil } from 'lucide-react'
import { useId, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { useTranslation } from 'react-i18next'
import { type ChildFormValue, childFormToPerson } from '#account/child/child-form.ts'
import { changesIn, identities, identityOf, isAsTyped } from '#account/child/identity.ts'
import { ownJourneyApi } from '#account/child/journey-api.ts'
import type { Person } from '#account/child/records.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import type { Write } from '#core/writes/create-writes.ts'
import { writes } from '#core/writes/writes.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { useArrivalFocus } from '#ui/screen/use-arrival-focus.ts'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { UnsavedNote } from '#ui/status/UnsavedNote.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { useRecordForm } from '#ui/use-record-form.ts'
import { useWrite } from '#ui/use-write.ts'
import { IdentityFields } from '../IdentityFields.tsx'

interface IdentityEditorProps {
  person: Person
  onSaved: (person: Person) => void
}

type Typed = Partial<ChildFormValue>

/**
 * `isUnsettled` looks a write up under the same text with which the form registers it. If the two
 * differed, an unfinished save would not open the form.
 */
const subjectOf = ({ id }: Person) => `name of ${id}`

/** Something was typed, or sent, and is not known to stand. */
function isUnsettled(person: Person): boolean {
  const write = writes.store.getState().writes.get(subjectOf(person))
  // In the phase 'reading' the change itself counts as saved, so this alone does not open the
  // form.
  const isSaved = write === undefined || write.phase === 'reading'
  return !isSaved || identities.changesOf(person.id) !== undefined
}

/**
 * Opens when the family presses its button or comes to this page, and never while they are busy elsewhere in it:
 * what becomes of a name after its form was closed is said by a toast.
 */
export function IdentityEditor({ person, onSaved }: IdentityEditorProps) {
  const { t } = useTranslation('journey')
  const opener = useRef<HTMLButtonElement>(null)
  // Evaluated at mount and not again, so a later write cannot open the form by itself. The profile
  // page gives a new `key` at every arrival, which mounts this anew and asks again.
  const [isOpen, setOpen] = useState(() => isUnsettled(person))

  function close(isLate = false): void {
    // The form must be gone and the button in place before the next lines run. With an ordinary
    // state update `opener.current` would still be null, and the focus would still be inside the
    // form. Once the focused element is removed the focus falls to the body, which is what is
    // tested; a focus elsewhere is left alone.
    flushSync(() => setOpen(false))
    // What is found late must not scroll away what the family reads by now.
    if (document.activeElement === document.body) opener.current?.focus({ preventScroll: isLate })
  }

  if (isOpen) return <IdentityForm person={person} onSaved={onSaved} onClose={close} />
  return (
    <AppButton
      ref={opener}
      variant="text"
      size="sm"
      onClick={() => setOpen(true)}
      className="-my-1 self-start"
    >
      <Pencil aria-hidden="true" size={16} />
      {t('profile.identity.edit')}
    </AppButton>
  )
}

interface IdentityFormProps extends IdentityEditorProps {
  onClose: (isLate?: boolean) => void
}

function IdentityForm({ person, onSaved, onClose }: IdentityFormProps) {
  const { t } = useTranslation('journey')
  const cache = useQueryClient()
  const titleId = useId()
  const saving = useWrite<Person, Typed>(subjectOf(person), {
    about: t('profile.identity.title'),
    failed: t('profile.identity.failed'),
    holds: () => identities.changesOf(person.id),
    // An earlier write has come through while the form may hold newer input: the person is passed
    // on, but the form stays open.
    onEarlier({ result, carries }) {
      identities.discard(person.id, carries)
      onSaved(result)
    },
    onSaved({ result, carries, isLate }) {
      identities.discard(person.id, carries)
      onSaved(result)
      // The form may have been given up, and opened anew.
      if (saving.carries && !identities.changesOf(person.id)) onClose(isLate)
    },
  })
  const form = useRecordForm(identities, person.id, identityOf(person), saving)
  // What was sent without an answer may still arrive: then the name that stands there now is a change too.
  const isChanged = saving.carries !== undefined || !isAsTyped(person, form.touched)

  function correct(): Write<Person, void, Typed> {
    const api = ownJourneyApi()
    return {
      carries: form.touched,
      second: 'nothing',
      isRecord: true,
      async send() {
        const saved = await api.updatePerson(person.id, changesIn(form.touched))
        // An answer without this person's id is treated as a failure, so that it cannot reach
        // `onSaved` and replace the person with something else.
        if (saved.id !== person.id) throw new Error('journey: the answer holds no person')
        return saved
      },
      async find({ words }) {
        const held = (await api.myPersons()).find(({ id }) => id === person.id)
        // Compares with the words of the write, not with what the form holds by now. Gives the
        // person found, or a falsy value if the person is not in the list or a field differs.
        return held && isAsTyped(held, words) && held
      },
      // The care sheet has the name too.
      refresh: () => cache.invalidateQueries({ queryKey: queryKeys.journey.all }),
    }
  }

  return (
    <Card>
      <form
        aria-labelledby={titleId}
        className="flex flex-col gap-4"
        onSubmit={(event) => {
          event.preventDefault()
          // `correct` is called at the moment of sending, so `carries` and the request both start
          // from what is touched now.
          void saving.write(correct())
        }}
      >
        <div>
          <h2
            ref={useArrivalFocus()}
            id={titleId}
            tabIndex={-1}
            className="font-bold text-heading outline-none"
          >
            {t('profile.identity.title')}
          </h2>
          <MutedText>{t('profile.identity.note')}</MutedText>
        </div>
        <UnsavedNote isShown={form.isReturned} />
        <IdentityFields value={form.values} onChange={form.change} disabled={saving.isStill} />
        <ProblemNotice tone="warning">{saving.problem}</ProblemNotice>
        <div className="grid grid-cols-2 gap-2">
          <AppButton
            type="submit"
            variant="primary"
            busy={saving.isBusy}
            disabled={!isChanged || !childFormToPerson(form.values)}
          >
            {t(saving.isBusy ? 'profile.identity.saving' : 'profile.identity.save')}
          </AppButton>
          <AppButton
            disabled={saving.isStill}
            onClick={() => {
              // Typed values left in `identities` would count as unsettled and open the form again
              // at the next arrival.
              form.discard()
              onClose()
            }}
          >
            {t('profile.identity.cancel')}
          </AppButton>
        </div>
      </form>
    </Card>
  )
}
