import { createStore } from 'zustand/vanilla'
import type { Medication, NewSchedule } from '#account/child/records.ts'
import type { Saved, Write, Writes } from '#core/writes/create-writes.ts'
import { amountInNote } from './dose-note.ts'
import {
  type AnyDose,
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
import type { MedicationRecords, SeenDose, StateVerb } from './medication-records.ts'
import { changesTo, isEmpty } from './medication-rules.ts'
import {
  type EditMode,
  type MedicineChanges,
  type MedicineWords,
  subjectOf,
  wordsOf,
} from './unsent-medicines.ts'

/** What the service keeps apart, so that an older write is not taken for a newer one of another kind. */
const PARTS = ['state', 'reminder', 'texts', 'dose'] as const
export type MedicinePart = (typeof PARTS)[number]
export const partOf = (id: string, part: MedicinePart) => `medicine ${id} ${part}`

interface SentDose {
  schedule: NewSchedule
  typed: Partial<MedicineWords>
}

interface State {
  editing: EditMode | null
  /** What the form that is open has saved. */
  saved: EditMode | 'amount' | null
  isLate: boolean
  /** Somebody else has changed the dose under the form. */
  isDoseChanged: boolean
}

const CLOSED: State = { editing: null, saved: null, isLate: false, isDoseChanged: false }

interface Options {
  records: MedicationRecords
  changes: MedicineChanges
  writes: Pick<Writes, 'store' | 'discard'>
  /** Sends a write of this part, for the screen that shows the medicine. */
  press<Known>(part: MedicinePart, one: Write<unknown, Known>): void
  /** What stands before an amount in the note. */
  amountLabel(): string
  /** The medicine as it stands when the screen opens. */
  medication: Medication
}

/** All that is written about one medicine while a screen shows it. */
export function createMedicineWrites(options: Options) {
  const { records, changes, writes, press, amountLabel } = options
  const { id } = options.medication
  const store = createStore<State>(() => CLOSED)
  /** The medicine as it was when the form was opened, or when the person was last told of another dose. */
  let seen = options.medication
  /** The form that is open has sent something, and closes with its success. */
  let isAwaited = false
  /** What was typed beside the dose that is on its way. */
  let sentNote: string | undefined

  const progressOf = (part: MedicinePart) => writes.store.getState().writes.get(partOf(id, part))
  const sentTexts = () => progressOf('texts')?.carries as Partial<MedicineWords> | undefined
  const sentDose = () => progressOf('dose')?.carries as SentDose | undefined
  const hasFailed = (part: MedicinePart) => progressOf(part)?.phase === 'failed'

  /** A form ends with what it has sent, unless it holds more by now. */
  function endForm(what: EditMode | 'amount', { isLate, isEarlier }: Saved): void {
    const { editing, saved } = store.getState()
    store.setState({ isLate })
    if (isEarlier || !editing || !isAwaited) return
    if (!changes.changesOf(subjectOf(id, editing))) store.setState({ saved: saved ?? what })
  }

  function begin(): void {
    isAwaited = true
    store.setState({ isLate: false })
  }

  /** `own`: what an earlier press has sent, and may have arrived since. */
  function seenDose(own?: AnyDose): SeenDose {
    return {
      medication: seen,
      own: own ? [own] : [],
      onChanged: (now) => {
        seen = now
        store.setState({ isDoseChanged: true })
      },
    }
  }

  /** What was told of the last write is over with the next. */
  function forget(): void {
    store.setState({ isLate: false })
    for (const part of PARTS) writes.discard(partOf(id, part))
  }

  function setDose(schedule: NewSchedule, { note, ...typed }: Partial<MedicineWords>): void {
    begin()
    sentNote = note
    const write = records.setDose(id, schedule, seenDose(sentDose()?.schedule))
    press('dose', { ...write, carries: { schedule, typed } })
  }

  /** `values`: all that the form shows. */
  function correct(now: Medication, touched: Partial<MedicineWords>, values: MedicineWords): void {
    begin()
    const sent = sentTexts()
    const own = sent?.note === undefined ? undefined : doseFormOf({ ...now, note: sent.note })
    const from = writesAmount(now, touched) ? seenDose(own) : undefined
    const changed = changesTo(now, touched)
    // An earlier correction may still arrive, and is taken back by what the form shows now.
    for (const field of ['name', 'strength', 'note'] as const) {
      if (sent?.[field] !== undefined) changed[field] = values[field].trim()
    }
    press('texts', { ...records.correct(id, changed, from), carries: touched })
  }

  /** What the open form holds over the medicine as it stands now, and what Save would send of that. */
  function formOf(now: Medication) {
    const { editing } = store.getState()
    const isDose = editing === 'schedule'
    const touched = (editing && changes.changesOf(subjectOf(id, editing))?.typed) ?? {}
    const values = { ...wordsOf(now), ...touched }
    const besideDose = (form: DoseForm) => noteBesideDose(now, form, values.note, amountLabel())
    // The amount in a note that is half typed may be older than the one that the form shows.
    const holdsAmount = isDose && writesAmount(now, touched)
    const words = holdsAmount ? { ...touched, note: besideDose(values) } : touched
    // A dose on its way may still take the place of the recorded one, which is therefore sent again.
    const keeps = keepsDose(now, values) && !sentDose()
    const schedule = isDose && !keeps ? buildSchedule(values, scheduleTimeZone()) : null
    const hasTexts = !isEmpty(changesTo(now, words)) || sentTexts() !== undefined
    // Only another schedule could take the place of the dose that may still arrive.
    const awaitsDose = isDose && !schedule && progressOf('dose')?.phase === 'unsure'
    const canSave = isDose
      ? canSaveDose(now, values) && !awaitsDose
      : hasTexts && values.name.trim() !== ''

    return {
      awaitsDose,
      canSave,
      /** The dose, and the note as it has to stand beside that. */
      withNote({ amountPerDose, frequency, times }: DoseForm): Partial<MedicineWords> {
        const dose = { amountPerDose, frequency, times }
        const note = besideDose(dose)
        // An unchanged note without an amount is left out: somebody else may correct it before this form is sent.
        const isPart = note !== values.note || amountInNote(note) !== ''
        return isPart ? { ...dose, note } : dose
      },
      /** Does not send anything where nothing is changed, and says so. */
      save(): boolean {
        if (holdsAmount && editing) {
          const sent = awaited()
          changes.change(subjectOf(id, editing), wordsOf(now), words, sent)
        }
        if (schedule) setDose(schedule, words)
        else if (hasTexts) correct(now, words, values)
        else return false
        return true
      },
    }
  }

  /** What was sent and may still arrive, as the form shows it. */
  function awaited(): Partial<MedicineWords> {
    const dose = hasFailed('dose') ? undefined : sentDose()
    const texts = hasFailed('texts') ? undefined : sentTexts()
    return { ...texts, ...(dose && scheduleFormFrom(dose.schedule)) }
  }

  return {
    store,
    formOf,
    awaited,

    /** Opens a form; null leads back to the medicine. */
    edit(mode: EditMode | null, now: Medication): void {
      seen = now
      isAwaited = false
      store.setState({ ...CLOSED, editing: mode })
    },

    setState(verb: StateVerb): void {
      forget()
      press('state', records.setState(id, verb))
    },
    setReminder(enabled: boolean): void {
      forget()
      press('reminder', records.setReminder(id, enabled))
    },
    adoptSchedule(): void {
      forget()
      press('reminder', records.adoptSchedule(id))
    },

    /** How each part goes on once it is saved. */
    onSaved: {
      state: ({ isLate }: Saved) => store.setState({ isLate }),
      reminder: ({ isLate }: Saved) => store.setState({ isLate }),
      texts(ended: Saved<Medication, Partial<MedicineWords>>): void {
        const { result, carries } = ended
        changes.settle(result, carries)
        endForm(hasSameDose(result, seen) ? 'details' : 'amount', ended)
        // Without times the dose stands in the note, and is the one that was sent.
        if (carries.note !== undefined && !result.currentSchedule) seen = result
      },
      dose(ended: Saved<Medication, SentDose>): void {
        changes.settle(ended.result, ended.carries.typed)
        seen = ended.result
        const { editing } = store.getState()
        const typed = changes.changesOf(subjectOf(id, 'schedule'))?.typed.note
        const isTyping = editing === 'schedule' && typed !== sentNote
        const note = ended.isEarlier || isTyping ? undefined : changes.moveNote(ended.result)
        endForm('schedule', ended)
        if (note !== undefined) press('texts', records.correct(id, { note }))
      },
    },
  }
}
