import { QueryClient, QueryObserver } from '@tanstack/react-query'
import { createJourneyClient } from '#account/child/journey-client.ts'
import type { Medication, MedicationChanges, NewSchedule } from '#account/child/records.ts'
import { createHttpClient } from '#core/http/http-client.ts'
import { createFakeDevice } from '#core/session/testing/fake-device.ts'
import { createWrites, type Saved, type Trouble, type Write } from '#core/writes/create-writes.ts'
import type { Chance } from '#realtime/testing/chance.ts'
import type { Lab } from '../../../../services/lab.ts'
import type { FakeClock } from '../../../../services/testing/fake-clock.ts'
import { ELHAM } from '../../../../services/testing/people.ts'
import { amountInNote } from '../dose-note.ts'
import { doseFormOf, recordedDose, scheduleFormFrom } from '../dose-rules.ts'
import { createMedicationRecords } from '../medication-records.ts'
import { createMedicineWrites, type MedicinePart, partOf } from '../medicine-writes.ts'
import {
  type EditMode,
  keepMedicineChanges,
  type MedicineWords,
  subjectOf,
  wordsOf,
} from '../unsent-medicines.ts'
import { FIELDS_OF, fieldsOf, type Ledger } from './ledger.ts'
import { createLine, type Sent } from './line.ts'

const AMOUNTS = ['1 ml', '2 ml', '3 ml']
const STRENGTHS = ['5 mg', '10 mg', '20 mg']
const NOTES = ['With food', 'With milk']
const FORM_OF = { dose: 'schedule', texts: 'details' } as const
const PARTS = ['dose', 'texts', 'state', 'reminder'] as const

/** A dose as people tell it from another one. */
export const doseText = (medication: Medication) => {
  const { amountPerDose, frequency, times } = recordedDose(medication)
  return [amountPerDose, frequency, ...times].join(' ')
}

/** Whether this note leaves the amount as it was read. */
const isSameAmount = ({ note }: Medication, body: Record<string, unknown>) =>
  'note' in body && amountInNote(String(body.note)) === amountInNote(note ?? '')

/** One press of a button. */
interface Press {
  part: MedicinePart
  at: number
  /** The parent has read that nothing was changed by it. */
  isDenied?: boolean
}

/**
 * One parent with a phone of their own, who changes the medicine as its screens let them, and knows what
 * they have pressed and seen.
 */
export function createParent(
  name: string,
  lab: Lab,
  clock: FakeClock,
  chance: Chance,
  ledger: Ledger,
  steps: string[],
) {
  const faults: string[] = []
  const say = (what: string) =>
    steps.push(`${Math.round(clock.now() / 1000) % 100_000} ${name} ${what}`)
  const blame = (fault: string) => {
    say(`FAULT: ${fault}`)
    faults.push(`${name} ${fault}`)
  }

  const line = createLine(lab, clock, chance, { onSend: check, say })
  const tab = createFakeDevice(line.fetch, clock, lab.config.authBaseUrl).openTab()
  const { access_token, refresh_token } = lab.driver.signIn(ELHAM)
  tab.applyLoginSession({ accessToken: access_token, refreshToken: refresh_token })
  const http = createHttpClient(line.fetch, tab, clock)
  const api = createJourneyClient(lab.config.journeyApiBaseUrl, http, clock)
  const cache = new QueryClient({ defaultOptions: { queries: { retry: false } } })
  const records = createMedicationRecords(api, cache, lab.driver.child(ELHAM).id)
  const writes = createWrites({ clock, isOffline: () => false })
  const changes = keepMedicineChanges()
  const list = new QueryObserver(cache, records.reads.list)
  list.subscribe(() => {})

  const shown = () => list.getCurrentResult().data?.rows[0]

  /** The doses that this parent has had before their eyes as those that stand. */
  let seen = new Set<string>()
  /** The fields that they have touched since the form was opened, or that wait in it. */
  let touched = new Set<string>()
  /** Presses that still run; what is sent at any other time was pressed by nobody. */
  let running = 0
  let isPressing = false
  let pressed: Press | null = null
  /** What they take to stand in each field, or null where they have heard that they had better look. */
  const beliefs = new Map<string, string | null>()

  function check(sent: Sent): () => void {
    blameFor(sent)
    const press = pressed
    return () => {
      if (press?.isDenied) blame(`was told that nothing is changed by ${sent.part}, which lands`)
      const fields = fieldsOf(sent.part, sent.verb ?? sent.body)
      ledger.land({ parent: name, at: clock.now(), fields })
    }
  }

  function blameFor({ part, body, read }: Sent): void {
    const sent = `${part} ${JSON.stringify(body)}`
    if (running === 0 && !isPressing) {
      blame(`sends without a press: ${sent}`)
      return
    }
    const extra = Object.keys(body).filter((field) => !touched.has(field))
    if (part === 'texts' && extra.length > 0) blame(`sends untouched ${extra}: ${sent}`)
    const isDose = part === 'dose' || ('note' in body && !read?.currentSchedule)
    if (!isDose || (read && isSameAmount(read, body))) return
    if (!read || line.readAt() < (pressed?.at ?? 0)) blame(`sends over an unread dose: ${sent}`)
    else if (!seen.has(doseText(read))) {
      blame(`replaces ${doseText(read)}, seen ${[...seen].join(' | ')}: ${sent}`)
    }
  }

  function believe(part: MedicinePart, carries: unknown): void {
    for (const [field, value] of Object.entries(fieldsOf(part, carries))) {
      beliefs.set(field, value)
      const since = pressed?.part === part ? pressed.at : 0
      if (!ledger.stood(field, value, since)) blame(`reads of ${field} "${value}" as saved`)
    }
  }

  /** What the screens do with the end of a write. */
  const viewerOf = (part: MedicinePart) => ({
    onSaved(ended: Saved) {
      say(`reads ${part} saved: ${JSON.stringify(ended.carries)}`)
      believe(part, ended.carries)
      if (part === 'dose') screen?.onDoseSaved(ended as Saved<Medication, NewSchedule>)
      else if (part === 'texts') screen?.onTextsSaved(ended as Saved<Medication, MedicationChanges>)
      else screen?.tellLate(ended)
    },
    onEarlier({ result, carries }: Saved) {
      const words = part === 'dose' ? scheduleFormFrom(carries as NewSchedule) : carries
      changes.settle(result as Medication, words as Partial<MedicineWords>)
    },
    onTrouble({ why, failure }: Trouble) {
      say(`reads ${part} ${why}: ${failure}`)
      if (why === 'refused' && pressed?.part === part) pressed.isDenied = true
      if (why !== 'refused') for (const field of FIELDS_OF[part]) beliefs.set(field, null)
      const medication = shown()
      if (why === 'replaced' && medication && (part === 'dose' || part === 'texts')) {
        screen?.takeBack(part, medication)
        const back = changes.changesOf(subjectOf(medication.id, FORM_OF[part]))?.typed
        for (const field of Object.keys(back ?? {})) touched.add(field)
      }
    },
    holds() {
      const medication = shown()
      const form = medication && screen?.formOf(medication)
      return { dose: form?.schedule, texts: form?.texts, state: null, reminder: null }[part]
    },
  })
  const viewers = Object.fromEntries(PARTS.map((part) => [part, viewerOf(part)])) as Record<
    MedicinePart,
    ReturnType<typeof viewerOf>
  >

  let screen: ReturnType<typeof createMedicineWrites> | null = null
  let leaves: (() => void)[] = []

  const pressOf =
    (part: MedicinePart) =>
    <Result, Known, Words>(one: Write<Result, Known, Words>): void => {
      const belongs = isPressing || running > 0
      const done = writes.write(partOf(shown()?.id ?? '', part), one, viewers[part])
      if (!belongs) return
      running++
      void done.finally(() => running--)
    }

  function act(part: MedicinePart, carries: unknown, run: () => void): void {
    say(`presses ${part}: ${JSON.stringify(carries)}`)
    pressed = { part, at: clock.now() }
    isPressing = true
    run()
    isPressing = false
  }

  const isBusy = () =>
    running > 0 || [...writes.store.getState().writes.values()].some((w) => w.phase === 'running')
  function open(): void {
    const medication = shown()
    if (screen || !medication) return
    screen = createMedicineWrites({
      records,
      changes,
      writes,
      amountLabel: () => 'Each time',
      medication,
      press: {
        dose: pressOf('dose'),
        texts: pressOf('texts'),
        state: pressOf('state'),
        reminder: pressOf('reminder'),
      },
    })
    leaves = PARTS.map((part) => writes.watch(partOf(medication.id, part), viewers[part]))
  }

  function leave(): void {
    for (const go of leaves) go()
    leaves = []
    screen = null
  }

  function back(): void {
    const medication = shown()
    const editing = screen?.store.getState().editing
    if (!screen || !medication || !editing) return
    say('goes back')
    changes.discard(subjectOf(medication.id, editing))
    for (const part of ['dose', 'texts'] as const) writes.discard(partOf(medication.id, part))
    screen.edit(null, medication)
  }

  function openForm(mode: EditMode): void {
    const medication = shown()
    if (!screen || !medication) return
    if (screen.store.getState().editing) back()
    say(`opens ${mode}, where ${doseText(medication)} stands`)
    const kept = changes.changesOf(subjectOf(medication.id, mode))?.typed
    touched = new Set(Object.keys(kept ?? {}))
    seen = new Set([doseText(medication)])
    screen.edit(mode, medication)
  }

  function type(medication: Medication, part: Partial<MedicineWords>): void {
    const editing = screen?.store.getState().editing
    if (!screen || !editing) return
    say(`types ${JSON.stringify(part)}`)
    for (const field of Object.keys(part)) touched.add(field)
    const subject = subjectOf(medication.id, editing)
    const typed = { ...changes.changesOf(subject)?.typed, ...part }
    changes.change(subject, wordsOf(medication), typed, screen.formOf(medication).sent)
    screen.forgetFailures()
  }

  function fillIn(): void {
    const medication = shown()
    const editing = screen?.store.getState().editing
    if (!screen || !medication || !editing) return
    const typed = changes.changesOf(subjectOf(medication.id, editing))?.typed
    const values = { ...wordsOf(medication), ...typed }
    if (editing === 'schedule') {
      const amountPerDose = chance.pick(AMOUNTS) ?? ''
      const { frequency, times } = { ...doseFormOf(medication), ...typed }
      type(medication, screen.formOf(medication).withNote({ amountPerDose, frequency, times }))
    } else if (chance.between(0, 2) > 0) {
      type(medication, { strength: chance.pick(STRENGTHS) ?? '' })
    } else {
      const first = amountInNote(values.note) ? `${values.note.split('\n')[0]}\n` : ''
      type(medication, { note: first + chance.pick(NOTES) })
    }
  }

  function save(): void {
    const medication = shown()
    const editing = screen?.store.getState().editing
    if (!screen || !medication || !editing) return
    const form = screen.formOf(medication)
    if (!form.canSave) return
    // The form shows it beside its own.
    if (form.isMoved && form.isOtherDose) seen.add(doseText(medication))
    const typed = changes.changesOf(subjectOf(medication.id, editing))?.typed
    act(editing === 'schedule' ? 'dose' : 'texts', typed, () => {
      if (!form.save()) back()
    })
  }

  const whenFree = (run: () => void) => () => {
    if (!isBusy() && screen) run()
  }

  return {
    name,
    faults,
    line,
    beliefs,
    actSomehow(): void {
      open()
      if (screen?.store.getState().saved) {
        const { saved } = screen.store.getState()
        say(`reads the card of ${saved}`)
        if (saved !== 'details' && !touched.has('note') && !touched.has('amountPerDose')) {
          blame(`reads of a new dose, having touched only ${[...touched]}`)
        }
        screen.edit(null, shown() as Medication)
      }
      const isEditing = screen?.store.getState().editing
      chance.doOne(
        isEditing
          ? [
              [10, whenFree(fillIn)],
              [14, whenFree(save)],
              [3, whenFree(back)],
              [1, leave],
            ]
          : [
              [8, whenFree(() => openForm('schedule'))],
              [8, whenFree(() => openForm('details'))],
              [
                2,
                whenFree(() => {
                  const verb = shown()?.state === 'paused' ? 'resume' : 'pause'
                  act('state', verb, () => screen?.setState(verb))
                }),
              ],
              [2, leave],
            ],
      )
    },
    /** What is still not known of any write. */
    open: () =>
      [...writes.store.getState().writes]
        .filter(([, { phase }]) => phase !== 'failed')
        .map(([subject, { phase }]) => `${name} has "${subject}" ${phase} for ever`),
    end(): void {
      leave()
      writes.reset()
      list.destroy()
      cache.clear()
    },
  }
}

export type Parent = ReturnType<typeof createParent>
