import { createStore } from 'zustand/vanilla'
import type { Medication, MedicationChanges, NewSchedule } from '#account/child/records.ts'
import type { Saved, Write, Writes } from '#core/writes/create-writes.ts'
import { normalizeDigits } from '#lib/digits.ts'
import { amountInNote, markedNote, noteWithAmount, withoutAmount } from './dose-note.ts'
import {
  buildSchedule,
  canSaveDose,
  type DoseForm,
  doseFormOf,
  hasSameDose,
  keepsDose,
  noteBesideDose,
  scheduleFormFrom,
  scheduleTimeZone,
  writesAmount,
} from './dose-rules.ts'
import type { MedicationRecords, StateVerb } from './medication-records.ts'
import { changesTo, isEmpty } from './medication-rules.ts'
import {
  type EditMode,
  type MedicineChanges,
  type MedicineWords,
  noteBelow,
  subjectOf,
  wordsOf,
} from './unsent-medicines.ts'

/** What the service keeps apart, and is written apart. */
export const PARTS = ['state', 'reminder', 'dose', 'texts'] as const
export type MedicinePart = (typeof PARTS)[number]
export const partOf = (id: string, part: MedicinePart) => `medicine ${id} ${part}`

const DOSE_FIELDS = ['amountPerDose', 'frequency', 'times'] as const

interface State {
  editing: EditMode | null
  /** What the form that is open has saved. An amount without times stands in the note, or no longer does. */
  saved: EditMode | 'amount' | 'noAmount' | null
  /** Something has arrived that nobody waited for any more. */
  isLate: boolean
}

type Press<Result, Words> = <Known>(one: Write<Result, Known, Words>) => unknown

interface Options {
  medication: Medication
  records: MedicationRecords
  changes: MedicineChanges
  writes: Pick<Writes, 'store' | 'discard'>
  /** What stands before an amount in the note. */
  amountLabel(): string
  /** Sends a write of each part, on behalf of the screen. */
  press: {
    dose: Press<Medication, NewSchedule>
    texts: Press<Medication, MedicationChanges>
    state: Press<Medication, StateVerb>
    reminder: Press<boolean, boolean | 'adopt'>
  }
}

/**
 * All that is written about one medicine while a screen shows it. `shown` is the medicine as the person has it
 * before their eyes: no other dose than that one is replaced.
 */
export function createMedicineWrites(options: Options) {
  const { records, changes, writes, amountLabel, press } = options
  const { id } = options.medication
  const store = createStore<State>(() => ({ editing: null, saved: null, isLate: false }))
  /** The medicine as it stood when the form was opened. */
  let opened = options.medication
  /** What the open form has sent last. */
  let sentAs: State['saved'] = null

  const progressOf = (part: MedicinePart) => writes.store.getState().writes.get(partOf(id, part))

  /** What got no answer, and may still take the place of whatever stands there. */
  function unanswered(): Partial<MedicineWords> {
    const carriedBy = (part: MedicinePart) => {
      const progress = progressOf(part)
      return progress?.phase === 'unsure' ? progress.carries : undefined
    }
    const dose = carriedBy('dose') as NewSchedule | undefined
    return { ...(carriedBy('texts') as MedicationChanges), ...(dose && scheduleFormFrom(dose)) }
  }

  const isReplaced = (part: MedicinePart) => progressOf(part)?.trouble?.why === 'replaced'

  /** What the open form tells of. An amount without times is saved with the texts. */
  function partsOfForm(): MedicinePart[] {
    const texts: MedicinePart[] = isReplaced('texts') ? [] : ['texts']
    return store.getState().editing === 'schedule' ? ['dose', ...texts] : texts
  }

  /** Ends what is told of these parts. What was replaced is told until it is saved again, or the screen is left. */
  function forget(parts: readonly MedicinePart[]): void {
    for (const part of parts) if (!isReplaced(part)) writes.discard(partOf(id, part))
  }

  /** What was told of the last write is over with the next, and with the next word. */
  function forgetFailures(): void {
    store.setState({ isLate: false })
    forget(PARTS.filter((part) => progressOf(part)?.phase === 'failed'))
  }

  /**
   * Whether a form's `note` may replace the one that stands there `now`. One that nobody has read at this form is
   * shown beside it first. Where only the amount was changed, the form takes its words over.
   */
  const mayReplace =
    (mode: EditMode, seen: Medication, note: string | undefined, sent?: Partial<MedicineWords>) =>
    (now: Medication): boolean => {
      const subject = subjectOf(id, mode)
      const below = changes.notesBelow.get(subject)
      const { note: stands } = wordsOf(now)
      if (!below || note === undefined) return true
      const { known, other } = below
      const [read = ''] = known
      // An amount without times is compared as a dose. The service may write other digits.
      const compared = (text: string) =>
        normalizeDigits(seen.currentSchedule ? markedNote(text) : withoutAmount(text))
      const isRead = [...known, note].some((text) => compared(text) === compared(stands))
      changes.notesBelow.set(subject, {
        known: [stands, note, ...known],
        other: isRead ? other : stands,
      })
      const isKept = changes.changesOf(subject)?.note?.trim() === note
      // Nothing is sent over times that were recorded meanwhile. They hold the dose, and the note no longer does.
      const isTimed = now.currentSchedule !== null && !amountInNote(stands) && amountInNote(read)
      if (isKept && (!isRead || (isTimed && !seen.currentSchedule))) {
        const isAmountOnly = withoutAmount(note) === withoutAmount(read)
        const typed = amountInNote(note)
        // The form of a dose holds its amount apart. In a note, one that was typed goes on waiting.
        const isOver = isTimed && (mode === 'schedule' || typed === amountInNote(read))
        const amount = isOver ? '' : typed
        const merged = noteWithAmount(isAmountOnly ? stands : note, amount, amountLabel())
        changes.change(subject, wordsOf(now), { note: merged }, sent)
      }
      return isRead
    }

  /** The open form: its touched fields, over the medicine as it stands now. */
  function formOf(shown: Medication) {
    const { editing } = store.getState()
    const isDose = editing === 'schedule'
    const subject = editing ? subjectOf(id, editing) : ''
    const touched = changes.changesOf(subject) ?? {}
    const below = changes.notesBelow.get(subject)
    const values = { ...wordsOf(shown), ...touched }
    const awaited = unanswered()
    const sent = Object.fromEntries(Object.entries(touched).filter(([field]) => field in awaited))
    const besideDose = (dose: DoseForm) => noteBesideDose(shown, dose, values.note, amountLabel())
    // Of a dose that was sent, only the fields that differ from the recorded one were touched.
    const isDoseSent = DOSE_FIELDS.some((field) => field in sent)
    const keeps = keepsDose(shown, values) && !isDoseSent
    const schedule = isDose && !keeps ? buildSchedule(values, scheduleTimeZone()) : null
    // The amount in a note that is half typed may be older than the one that the form shows. New times leave none.
    const isOfDose = isDose && writesAmount(shown, schedule ? values : touched)
    const note = isOfDose ? besideDose(values) : touched.note
    const changed = changesTo(shown, { ...touched, note }, sent)
    const texts = isEmpty(changed) ? null : changed
    // An amount that is typed into a note is another dose than that of times that were set meanwhile.
    const isAmountTyped = !opened.currentSchedule && amountInNote(touched.note ?? '') !== ''
    const currentSchedule = isAmountTyped ? null : shown.currentSchedule
    const dose = isDose ? values : doseFormOf({ ...shown, currentSchedule, note: values.note })
    // Only another schedule could take the place of the dose that may still arrive.
    const awaitsDose = isDose && !schedule && isDoseSent

    return {
      /** The touched fields that got no answer: typed back, they are still to be sent. */
      sent,
      texts,
      schedule,
      /** The dose that Save would leave behind. */
      dose,
      isOtherDose: !keepsDose(shown, dose),
      /** Something else stands than when the form was opened. */
      isMoved: !hasSameDose(shown, opened),
      awaitsDose,
      /** The note that a press has found there, unread: the form shows it beside its own. */
      otherNote: texts?.note === undefined ? undefined : below?.other,
      canSave: isDose
        ? canSaveDose(shown, values) && !awaitsDose
        : texts !== null && values.name.trim() !== '',

      /** What changes in the form with its dose: the note may hold the amount. */
      withNote({ amountPerDose, frequency, times }: DoseForm): Partial<MedicineWords> {
        const changed = { amountPerDose, frequency, times }
        const note = besideDose(changed)
        // An unchanged note without an amount is left out: somebody else may correct it before this form is sent.
        return note !== values.note || amountInNote(note) !== '' ? { ...changed, note } : changed
      },

      /** Sends what was touched. False: there is nothing to send. */
      save(): boolean {
        if (!editing || !(schedule || texts)) return false
        forgetFailures()
        // The form holds to the letter what is sent, or it would seem to hold more once that is saved.
        const { amountPerDose } = touched
        const words = {
          ...texts,
          ...(amountPerDose !== undefined && { amountPerDose: amountPerDose.trim() }),
          ...(schedule && scheduleFormFrom(schedule)),
        }
        changes.change(subject, wordsOf(shown), words, sent)
        const mayReplaceNote = mayReplace(editing, shown, texts?.note, sent)
        if (schedule) {
          sentAs = 'schedule'
          press.dose(records.setDose(shown, schedule, mayReplaceNote))
        } else if (texts) {
          const changed = amountInNote(texts.note ?? '') ? 'amount' : 'noAmount'
          sentAs = hasSameDose(shown, { ...shown, ...texts }) ? 'details' : changed
          press.texts(records.correct(shown, texts, mayReplaceNote))
        }
        return true
      },
    }
  }

  function tellLate({ isLate, isWanted }: Saved): void {
    if (isLate && !isWanted) store.setState({ isLate })
  }

  /** A form ends with what it has sent, unless it holds more by now. */
  function endForm(ended: Saved, isDose: boolean): void {
    const { editing, saved } = store.getState()
    tellLate(ended)
    if (!ended.isWanted || !editing || !sentAs || isDose !== (sentAs === 'schedule')) return
    if (!changes.changesOf(subjectOf(id, editing))) store.setState({ saved: saved ?? sentAs })
  }

  return {
    store,
    formOf,
    partsOfForm,
    forgetFailures,

    /** Back gives up what the form has sent. */
    giveUp: () => forget(partsOfForm()),

    /** Opens a form; null leads back to the medicine. */
    edit(editing: EditMode | null, shown: Medication): void {
      opened = shown
      sentAs = null
      store.setState({ editing, saved: null })
    },

    setState(verb: StateVerb): void {
      forgetFailures()
      press.state(records.setState(id, verb))
    },
    setReminder(isOn: boolean): void {
      forgetFailures()
      press.reminder(records.setReminder(id, isOn))
    },
    adoptSchedule(): void {
      forgetFailures()
      press.reminder(records.adoptSchedule(id))
    },

    /** What was saved and replaced is back in its form. */
    takeBack(replaced: NewSchedule | MedicationChanges, shown: Medication): void {
      const [mode, words] =
        'times' in replaced
          ? (['schedule', scheduleFormFrom(replaced)] as const)
          : (['details', replaced] as const)
      const subject = subjectOf(id, mode)
      changes.change(subject, wordsOf(shown), { ...words, ...changes.changesOf(subject) })
    },

    /** Sends it again: whoever presses this has both before their eyes. */
    setRight(replaced: NewSchedule | MedicationChanges, shown: Medication): void {
      if ('times' in replaced) return void press.dose(records.setDose(shown, replaced))
      const { note } = replaced
      if (note !== undefined) {
        changes.notesBelow.set(subjectOf(id, 'details'), noteBelow(wordsOf(shown)))
      }
      press.texts(records.correct(shown, replaced, mayReplace('details', shown, note)))
    },

    tellLate,
    onTextsSaved(ended: Saved<Medication, MedicationChanges>): void {
      changes.settle(ended.result, ended.carries)
      endForm(ended, false)
    },
    onDoseSaved(ended: Saved<Medication, NewSchedule>): void {
      const { result, carries, isLate } = ended
      changes.settle(result, scheduleFormFrom(carries))
      const note = changes.moveNote(result)
      endForm(ended, true)
      // Found late, it waits there for a press.
      if (note === undefined || isLate) return
      press.texts(records.correct(result, { note }, mayReplace('details', result, note)))
    },
  }
}
