import { useMutation, useQueryClient } from '@tanstack/react-query'
import { Pencil } from 'lucide-react'
import { useEffect, useId, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { type ChildFormValue, childFormToPerson, NO_CHILD } from '#account/child/child-form.ts'
import { ownJourneyApi } from '#account/child/journey-api.ts'
import type { Person, PersonChanges } from '#account/child/records.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { holdPage } from '#core/page/hold-page.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { useArrivalFocus } from '#ui/screen/use-arrival-focus.ts'
import { Notice } from '#ui/status/Notice.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { IdentityFields } from '../IdentityFields.tsx'
import { birthDayOf, changesTo, hasAll } from '../person.ts'
import { outcomeOf } from '../reads-and-writes.ts'

interface IdentityEditorProps {
  person: Person
  onSaved: (person: Person) => void
}

export function IdentityEditor({ person, onSaved }: IdentityEditorProps) {
  const { t } = useTranslation('journey')
  const opener = useRef<HTMLButtonElement>(null)
  /** Null until it was opened: only then is there a focus to give back. */
  const [isOpen, setOpen] = useState<boolean | null>(null)
  useEffect(() => {
    if (isOpen === false) opener.current?.focus()
    return isOpen ? holdPage() : undefined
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

async function saveIdentity(person: Person, changes: PersonChanges) {
  const api = ownJourneyApi()
  let saved = person
  const outcome = await outcomeOf({
    async send() {
      saved = await api.updatePerson(person.id, changes)
      if (saved.id !== person.id) throw new Error('journey: the answer holds no person')
    },
    async isDone() {
      saved = (await api.myPersons()).find(({ id }) => id === person.id) ?? person
      return hasAll(saved, changes)
    },
  })
  return { outcome, saved }
}

function IdentityForm({ person, onSaved, onClose }: IdentityEditorProps & { onClose: () => void }) {
  const { t } = useTranslation('journey')
  const cache = useQueryClient()
  const titleId = useId()
  /** Changes count from here: an untouched field must not undo what the other parent has corrected. */
  const [opened] = useState(person)
  const [form, setForm] = useState<ChildFormValue>({
    ...NO_CHILD,
    firstName: opened.firstName,
    lastName: opened.lastName,
    dateOfBirth: birthDayOf(opened),
    sex: opened.sex,
  })
  const saving = useMutation({
    networkMode: 'always',
    mutationFn: (changes: PersonChanges) => saveIdentity(opened, changes),
    // The form may have been left meanwhile, and the care sheet has the name too.
    onSettled: () => void cache.invalidateQueries({ queryKey: queryKeys.journey.all }),
  })

  const wanted = childFormToPerson(form)
  const changes = wanted && !hasAll(opened, wanted) && changesTo(opened, wanted)
  const outcome = saving.data?.outcome
  return (
    <Card>
      <form
        aria-labelledby={titleId}
        className="flex flex-col gap-4"
        onSubmit={(event) => {
          event.preventDefault()
          if (!changes || saving.isPending) return
          saving.mutate(changes, {
            onSuccess(result) {
              if (result.outcome !== 'saved') return
              onSaved(result.saved)
              onClose()
            },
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
            {t('profile.identity.title')}
          </h2>
          <MutedText>{t('profile.identity.note')}</MutedText>
        </div>
        <IdentityFields
          value={form}
          onChange={(typed) => setForm((before) => ({ ...before, ...typed }))}
          disabled={saving.isPending}
        />
        {outcome && outcome !== 'saved' && (
          <Notice tone="warning" role="alert">
            {t(outcome === 'failed' ? 'profile.identity.failed' : 'profile.notKnownIfSaved')}
          </Notice>
        )}
        <div className="grid grid-cols-2 gap-2">
          <AppButton type="submit" variant="primary" busy={saving.isPending} disabled={!changes}>
            {t(saving.isPending ? 'profile.identity.saving' : 'profile.identity.save')}
          </AppButton>
          <AppButton disabled={saving.isPending} onClick={onClose}>
            {t('profile.identity.cancel')}
          </AppButton>
        </div>
      </form>
    </Card>
  )
}
