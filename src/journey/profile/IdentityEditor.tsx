import { useQueryClient } from '@tanstack/react-query'
import { Pencil } from 'lucide-react'
import { useEffect, useId, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { type ChildFormValue, childFormToPerson, NO_CHILD } from '#account/child/child-form.ts'
import { ownJourneyApi } from '#account/child/journey-api.ts'
import type { Person, PersonChanges } from '#account/child/records.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { keepChanges } from '#core/page/kept-changes.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { useArrivalFocus } from '#ui/screen/use-arrival-focus.ts'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { UnsavedNote } from '#ui/status/UnsavedNote.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { useRecordForm } from '#ui/use-record-form.ts'
import { IdentityFields } from '../IdentityFields.tsx'
import { birthDayOf, changesTo, hasAll } from '../person.ts'
import { useProfileWrite } from '../use-profile-write.ts'

interface IdentityEditorProps {
  person: Person
  onSaved: (person: Person) => void
}

/** Unsaved corrections of who a child is, by child. */
const identities = keepChanges<ChildFormValue>()

export function IdentityEditor({ person, onSaved }: IdentityEditorProps) {
  const { t } = useTranslation('journey')
  const opener = useRef<HTMLButtonElement>(null)
  /** Null until it was opened: only then is there a focus to give back. */
  const [isOpen, setOpen] = useState(() => (identities.changesOf(person.id) ? true : null))
  useEffect(() => {
    // What is found saved late closes the form while the family may be busy elsewhere.
    if (isOpen === false && document.activeElement === document.body) opener.current?.focus()
  }, [isOpen])

  if (isOpen)
    return <IdentityForm person={person} onSaved={onSaved} onClose={() => setOpen(false)} />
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

function correction(person: Person, changes: PersonChanges) {
  const api = ownJourneyApi()
  return {
    async send() {
      const saved = await api.updatePerson(person.id, changes)
      if (saved.id !== person.id) throw new Error('journey: the answer holds no person')
      return saved
    },
    async find() {
      const saved = (await api.myPersons()).find(({ id }) => id === person.id)
      return saved && hasAll(saved, changes) ? saved : null
    },
  }
}

function IdentityForm({ person, onSaved, onClose }: IdentityEditorProps & { onClose: () => void }) {
  const { t } = useTranslation('journey')
  const cache = useQueryClient()
  const titleId = useId()
  const subject = `name of ${person.id}`
  const title = t('profile.identity.title')
  const saving = useProfileWrite<Person, Partial<ChildFormValue>>(subject, title, {
    failed: t('profile.identity.failed'),
    onSaved({ result, carries }) {
      form.discard(carries)
      onSaved(result)
      // The family may have gone on correcting before the save was known.
      if (!identities.changesOf(person.id)) onClose()
    },
  })
  const record = {
    ...NO_CHILD,
    firstName: person.firstName,
    lastName: person.lastName,
    dateOfBirth: birthDayOf(person),
    sex: person.sex,
  }
  const form = useRecordForm(identities, person.id, record, saving)

  const wanted = childFormToPerson(form.values)
  const changes = wanted && !hasAll(person, wanted) && changesTo(person, wanted)
  return (
    <Card>
      <form
        aria-labelledby={titleId}
        className="flex flex-col gap-4"
        onSubmit={(event) => {
          event.preventDefault()
          if (!changes) return
          void saving.write({
            carries: form.touched,
            second: 'nothing',
            ...correction(person, changes),
            // The care sheet has the name too.
            refresh: async () => void cache.invalidateQueries({ queryKey: queryKeys.journey.all }),
          })
        }}
      >
        <div>
          <h2
            ref={useArrivalFocus()}
            id={titleId}
            tabIndex={-1}
            className="font-bold text-heading outline-none"
          >
            {title}
          </h2>
          <MutedText>{t('profile.identity.note')}</MutedText>
        </div>
        <UnsavedNote isShown={form.isReturned} />
        <IdentityFields value={form.values} onChange={form.change} disabled={saving.isStill} />
        <ProblemNotice tone="warning">{saving.problem}</ProblemNotice>
        <div className="grid grid-cols-2 gap-2">
          <AppButton type="submit" variant="primary" busy={saving.isRunning} disabled={!changes}>
            {t(saving.isRunning ? 'profile.identity.saving' : 'profile.identity.save')}
          </AppButton>
          <AppButton
            disabled={saving.isRunning}
            onClick={() => {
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
