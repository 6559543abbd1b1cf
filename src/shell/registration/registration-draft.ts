import { useEffect, useState } from 'react'
import { readStoredRecord, tabStorage } from '#core/page/storage.ts'
import { REGISTRATION_DRAFT_KEY } from '#core/persona/pending-registration.ts'
import { isLegalPage } from '../guards/decisions.ts'

type DraftForm = 'account' | 'persona'

function readDrafts(owner: string): Record<string, unknown> {
  const stored = readStoredRecord(tabStorage, REGISTRATION_DRAFT_KEY)
  return stored?.owner === owner ? stored : { owner }
}

/** Lets a form begin anew with every visit: a reload is none, nor is a look at the terms. */
export function useForgottenOnLeave(form: DraftForm): void {
  useEffect(() => {
    return () => {
      if (isLegalPage(location.pathname)) return
      const stored = readStoredRecord(tabStorage, REGISTRATION_DRAFT_KEY)
      // `undefined` is no part of a JSON text.
      if (stored)
        tabStorage.write(REGISTRATION_DRAFT_KEY, JSON.stringify({ ...stored, [form]: undefined }))
    }
  }, [form])
}

export function clearDrafts(): void {
  tabStorage.remove(REGISTRATION_DRAFT_KEY)
}

/**
 * The values of a form that outlive a reload of the page, and a registration that had to begin again
 * for the same number.
 */
export function useDraft<Values extends object>(owner: string, form: DraftForm, initial: Values) {
  const [values, setValues] = useState<Values>(() => ({
    ...initial,
    ...(readDrafts(owner)[form] as Partial<Values> | undefined),
  }))

  useEffect(() => {
    tabStorage.write(
      REGISTRATION_DRAFT_KEY,
      JSON.stringify({ ...readDrafts(owner), [form]: values }),
    )
  }, [owner, form, values])

  const change = (changes: Partial<Values> | ((before: Values) => Partial<Values>)) =>
    setValues((before) => ({
      ...before,
      ...(typeof changes === 'function' ? changes(before) : changes),
    }))
  return [values, change] as const
}
