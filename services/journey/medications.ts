/*
 * Keeps a child's medicines with their dosing schedules and the reminder for each, and builds the
 * HTTP routes over them. A schedule is not edited in place: a new version closes the old one and
 * is added beside it. The reminder holds the id of one version, so it can lag behind until a
 * guardian adopts the newer times. Handlers first fetch the child or medicine for the caller
 * through the store, then hand the row to the functions that are also returned for use by other
 * modules.
 */
import {
  flag,
  listOf,
  Malformed,
  moment,
  oneOf,
  optional,
  type Rule,
  record,
  text,
  timeZone,
} from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { type Caller, route } from '../ground/router.ts'
import { BY_ID, byIdAndVerb, conflict, createJourneyStore, type Person } from './store.ts'

export interface Medication {
  id: string
  personId: string
  name: string
  strength: string | null
  form: string | null
  photoRef: string | null
  state: 'active' | 'paused' | 'stopped'
  startedAt: string
  /**
   * Set by a stop; pausing and resuming write null.
   */
  endedAt: string | null
  /**
   * Held as 0 or 1; `describe` turns it into a boolean for the client.
   */
  asNeeded: number
  note: string | null
  /** The version of the schedule whose times the reminder keeps; null while it is switched off. */
  remindsBy: string | null
}

/**
 * How many times `checkTimes` demands for each frequency a family can choose.
 */
const TIMES_A_DAY = { once: 1, twice: 2, three: 3 }
/**
 * The keys are the verbs of the action route. A stop is final, because `unstopped` refuses
 * whatever would follow it.
 */
const STATE_AFTER = { pause: 'paused', resume: 'active', stop: 'stopped' } as const

/**
 * Used twice: nested in the body that creates a medicine, and as the whole body when a schedule is
 * replaced. Times need the leading zero, so 08:00 passes while 8:00 and 24:00 do not. That their
 * number fits the frequency is left to `checkTimes`, since it takes two fields to judge.
 */
const scheduleFields = {
  amountPerDose: text(),
  frequency: oneOf('once', 'twice', 'three'),
  times: listOf(text(/^([01]\d|2[0-3]):[0-5]\d$/, 'must be a time such as 08:00'), 3),
  timezone: timeZone,
}
const scheduleRule = record(scheduleFields)
export type NewSchedule = ReturnType<typeof scheduleRule>

export interface NewMedication {
  name: string
  strength?: string
  form?: string
  photoRef?: string
  startedAt?: string
  asNeeded?: boolean
  note?: string
  schedule?: NewSchedule
}

/** A centre sets other frequencies too, and keeps to no number of times. */
type PrescribedSchedule = Omit<NewSchedule, 'frequency'> & { frequency: string }

/**
 * `supersededAt` stays null on the version in force and takes the moment at which the next one
 * replaced it.
 */
type Schedule = PrescribedSchedule & {
  id: string
  effectiveFrom: string
  supersededAt: string | null
}

/** The empty text clears what was there. */
const clearable: Rule<string | null> = (value, name) => (value === '' ? null : text()(value, name))

/**
 * The set catches repeats: "twice" with 08:00 and 08:00 has the right length of 2, but only 1
 * different time, so it is refused.
 */
function checkTimes({ frequency, times }: NewSchedule): void {
  const count = TIMES_A_DAY[frequency]
  if (times.length !== count || new Set(times).size !== count) {
    throw new Malformed('times', `must be ${count} different ones`)
  }
}

/**
 * Gives false after a declaration and null when nothing is declared. It does not look at the
 * medicines, so it never answers true.
 */
export const medicationStatusOf = ({ noMedicationAt, noMedicationBy }: Person) => ({
  takesMedication: noMedicationAt ? false : null,
  declaredAt: noMedicationAt,
  declaredBy: noMedicationBy,
})

/** A child's medicines, every version of their schedules, and their reminders. */
export function createMedications(ground: Ground) {
  const { db } = ground
  const store = createJourneyStore(ground)

  /** The current one first, then back in time. */
  const schedulesOf = (medicationId: string): Schedule[] =>
    db
      .all<Omit<Schedule, 'times'> & { times: string }>(
        `SELECT id, amountPerDose, frequency, times, timezone, effectiveFrom, supersededAt
         FROM medicationSchedules WHERE medicationId = ? ORDER BY rowid DESC`,
        medicationId,
      )
      .map((schedule) => ({ ...schedule, times: schedule.times.split(' ').filter(Boolean) }))

  /** It rests during a pause, and goes on after it. */
  function reminderOf({ id, state, remindsBy }: Medication) {
    // A paused or stopped medicine gets an empty list here, so its reminder reads as off while
    // `remindsBy` keeps its id. Resuming therefore brings the reminder back without another write.
    const schedules = state === 'active' ? schedulesOf(id) : []
    const [current] = schedules
    const followed = schedules.find((schedule) => schedule.id === remindsBy)
    // With versions C, B, A, newest first, and `remindsBy` on B, the reminder follows B and C is
    // pending. On C nothing is pending. Comparing the objects works because both come from the
    // same array.
    const isBehind = followed !== undefined && followed !== current
    const timesOf = (schedule?: Schedule) =>
      schedule ? { id: schedule.id, times: schedule.times } : null
    return {
      enabled: followed !== undefined,
      followingSupersededSchedule: isBehind,
      following: timesOf(followed),
      pending: isBehind ? timesOf(current) : null,
    }
  }

  // Leaves out `personId` and the raw `remindsBy`; the client gets the reminder's condition
  // instead. The first version counts as the current one, which relies on the newest-first order
  // of `schedulesOf`.
  function describe(medication: Medication) {
    const { personId, remindsBy, ...told } = medication
    const [currentSchedule = null, ...supersededSchedules] = schedulesOf(medication.id)
    const { enabled, pending } = reminderOf(medication)
    return {
      ...told,
      asNeeded: told.asNeeded === 1,
      source: 'family',
      currentSchedule,
      supersededSchedules,
      reminder: { enabled, hasPendingSchedule: pending !== null },
    }
  }

  const allOf = (personId: string) => store.all<Medication>('medications', personId)
  // Paused medicines still count as taken; only stopped ones drop out.
  const takenBy = (personId: string) => allOf(personId).filter(({ state }) => state !== 'stopped')

  // The way in for a family's schedule. The check comes first, so a refused one leaves the version
  // in force untouched. `prescribe` skips it, for frequencies that `TIMES_A_DAY` does not know.
  function setSchedule(medication: Medication, schedule: NewSchedule): void {
    checkTimes(schedule)
    prescribe(medication, schedule)
  }

  // The open version is closed before the new one is added; the other way round, the update would
  // also close the new row. Both use the same moment, so the versions meet without a gap.
  // `remindsBy` is left alone, which is how a reminder comes to follow a superseded schedule.
  function prescribe({ id: medicationId }: Medication, schedule: PrescribedSchedule): void {
    const effectiveFrom = store.now()
    db.run(
      'UPDATE medicationSchedules SET supersededAt = ? WHERE medicationId = ? AND supersededAt IS NULL',
      effectiveFrom,
      medicationId,
    )
    // Stored as one text, such as "08:00 17:00", which `schedulesOf` splits again. An empty list
    // comes back empty, because the split drops blank parts.
    const times = schedule.times.join(' ')
    store.add('medicationSchedules', { ...schedule, times, medicationId, effectiveFrom })
  }

  function create(personId: string, given: NewMedication): Medication {
    // Checked before anything is written, so that a bad schedule does not leave behind a medicine
    // without times.
    if (given.schedule) checkTimes(given.schedule)
    if (given.photoRef) store.photoName(personId, given.photoRef)
    // The reminder starts switched off, even when a schedule is given.
    const medication: Medication = store.add('medications', {
      personId,
      name: given.name,
      strength: given.strength ?? null,
      form: given.form ?? null,
      photoRef: given.photoRef ?? null,
      state: 'active' as const,
      startedAt: given.startedAt ?? store.now(),
      endedAt: null,
      asNeeded: given.asNeeded ? 1 : 0,
      note: given.note ?? null,
      remindsBy: null,
    })
    // Has to follow the insert, since the schedule row needs the medicine's id.
    if (given.schedule) setSchedule(medication, given.schedule)
    // A listed medicine contradicts a declaration that the child takes none, so the declaration is
    // withdrawn.
    db.run('UPDATE persons SET noMedicationAt = NULL, noMedicationBy = NULL WHERE id = ?', personId)
    return medication
  }

  // Stores the id of the newest version rather than a plain "on". Later schedules do not move the
  // reminder until this is called again.
  function remindByCurrentSchedule(medication: Medication): Medication {
    const [current] = schedulesOf(medication.id)
    if (medication.state !== 'active') throw conflict('NOT_ACTIVE', 'It is not taken at present')
    if (!current) throw conflict('NO_SCHEDULE', 'There are no times to remind at')
    return store.change('medications', medication, { remindsBy: current.id })
  }

  function setState(medication: Medication, verb: keyof typeof STATE_AFTER, at = store.now()) {
    const state = STATE_AFTER[verb]
    // Must come before `unstopped`: stopping twice then returns the row with its first `endedAt`
    // instead of failing, while resuming a stopped medicine is still a conflict.
    if (state === medication.state) return medication
    const endedAt = state === 'stopped' ? at : null
    return store.change('medications', unstopped(medication), { state, endedAt })
  }

  // Returns the row it was given, so that callers can put the check inside an expression.
  function unstopped(medication: Medication): Medication {
    if (medication.state === 'stopped') throw conflict('STOPPED', 'It was stopped for good')
    return medication
  }

  const own = (caller: Caller, id: string) => store.own<Medication>(caller, 'medications', id)
  const list = '/v1/persons/:id/medications'
  const one = '/v1/medications/:id'
  const occurrence = { occurredAt: moment }

  const routes = [
    route('GET', list, BY_ID, ({ caller, params }) =>
      allOf(store.ownChild(caller, params.id).id).map(describe),
    ),

    route(
      'POST',
      list,
      {
        ...BY_ID,
        body: {
          name: text(),
          strength: optional(text()),
          form: optional(text()),
          photoRef: optional(text()),
          startedAt: moment,
          asNeeded: optional(oneOf(true)),
          ongoing: optional(oneOf(true)),
          note: optional(text()),
          schedule: optional(scheduleRule),
        },
      },
      ({ caller, params, body }) => describe(create(store.ownChild(caller, params.id).id, body)),
    ),

    route('GET', `${list}/status`, BY_ID, ({ caller, params }) =>
      medicationStatusOf(store.ownChild(caller, params.id)),
    ),

    route(
      'POST',
      `${list}:declare-none`,
      { ...BY_ID, body: occurrence },
      ({ caller, params, body }) => {
        const child = store.ownChild(caller, params.id)
        // Active and paused medicines block the declaration; a child whose medicines are all
        // stopped can still be declared to take none.
        if (takenBy(child.id).length > 0) {
          throw conflict('MEDICATIONS_PRESENT', 'Medicines are listed')
        }
        // The display name itself is kept, not the account's id, so the status can be shown
        // without looking the account up.
        const declared = {
          noMedicationAt: body.occurredAt,
          noMedicationBy: ground.accounts.find(caller.uid)?.displayName,
        }
        return medicationStatusOf(store.change('persons', child, declared))
      },
    ),

    route('POST', `${list}:clear-none`, { ...BY_ID, body: occurrence }, ({ caller, params }) => {
      const cleared = { noMedicationAt: null, noMedicationBy: null }
      return medicationStatusOf(store.change('persons', store.ownChild(caller, params.id), cleared))
    }),

    route(
      'PATCH',
      one,
      {
        ...BY_ID,
        body: { name: optional(text()), strength: optional(clearable), note: optional(clearable) },
      },
      ({ caller, params, body }) =>
        describe(store.change('medications', own(caller, params.id), body)),
    ),

    route(
      'PUT',
      `${one}/schedule`,
      { ...BY_ID, body: scheduleFields },
      ({ caller, params, body }) => {
        // `setSchedule` does not change the medicine's own row, so this object is still right for
        // `describe`, which reads the schedules anew.
        const medication = unstopped(own(caller, params.id))
        setSchedule(medication, body)
        return describe(medication)
      },
    ),

    route(
      'POST',
      '/v1/medications/:act',
      { ...byIdAndVerb('pause', 'resume', 'stop'), body: occurrence },
      ({ caller, params, body }) => {
        const [id, verb] = params.act
        return describe(setState(own(caller, id), verb, body.occurredAt))
      },
    ),

    route('GET', `${one}/reminder`, BY_ID, ({ caller, params }) =>
      reminderOf(own(caller, params.id)),
    ),

    route(
      'PUT',
      `${one}/reminder`,
      { ...BY_ID, body: { enabled: flag } },
      ({ caller, params, body }) => {
        let medication = own(caller, params.id)
        // Switching off works in any state. Switching on does nothing if the reminder already
        // runs, so a repeated request does not quietly adopt a pending schedule. For a paused
        // medicine it ends in the NOT_ACTIVE conflict.
        if (!body.enabled) medication = store.change('medications', medication, { remindsBy: null })
        else if (!reminderOf(medication).enabled) medication = remindByCurrentSchedule(medication)
        const { enabled, followingSupersededSchedule } = reminderOf(medication)
        return { enabled, followingSupersededSchedule }
      },
    ),

    route('POST', `${one}/reminder:adopt-schedule`, BY_ID, ({ caller, params }) => {
      const medication = own(caller, params.id)
      // Without this check, adopting the new times would also switch on a reminder that was off.
      if (!medication.remindsBy) throw conflict('REMINDER_OFF', 'The reminder is switched off')
      remindByCurrentSchedule(medication)
    }),
  ]

  return {
    routes,
    allOf,
    takenBy,
    describe,
    reminderOf,
    create,
    setSchedule,
    prescribe,
    setState,
    remindByCurrentSchedule,
  }
}
