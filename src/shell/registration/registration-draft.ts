import { useEffect, useState } from 'react'
import { readStoredRecord, tabStorage } from '#core/page/storage.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'

const DRAFT_KEY = 'quorel_registration_draft'

type DraftForm = 'account' | 'persona'

/** The forms as they were last typed, and whose they are: a phone number, or an account's id. */
function readDrafts(owner: string): Record<string, unknown> {
  const stored = readStoredRecord(tabStorage, DRAFT_KEY)
  return stored?.owner === owner ? stored : { owner }
}

/** For a form that begins anew with every visit: a reload is none. */
export function useForgottenOnLeave(form: DraftForm): void {
  useEffect(() => {
    return () => {
      const stored = readStoredRecord(tabStorage, DRAFT_KEY)
      // `undefined` is no part of a JSON text.
      if (stored) tabStorage.write(DRAFT_KEY, JSON.stringify({ ...stored, [form]: undefined }))
    }
  }, [form])
}

export function clearDrafts(): void {
  tabStorage.remove(DRAFT_KEY)
}

onSignOut('stores', clearDrafts)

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
    tabStorage.write(DRAFT_KEY, JSON.stringify({ ...readDrafts(owner), [form]: values }))
  }, [owner, form, values])

  const change = (changes: Partial<Values> | ((before: Values) => Partial<Values>)) =>
    setValues((before) => ({
      ...before,
      ...(typeof changes === 'function' ? changes(before) : changes),
    }))
  return [values, change] as const
}
