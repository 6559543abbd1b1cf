import { QueryClient, QueryObserver } from '@tanstack/react-query'
import { createJourneyClient } from '#account/child/journey-client.ts'
import type { Medication } from '#account/child/records.ts'
import { createHttpClient } from '#core/http/http-client.ts'
import { isSameContent } from '#core/page/same-content.ts'
import { createFakeDevice } from '#core/session/testing/fake-device.ts'
import { createWrites, type Saved, type Write } from '#core/writes/create-writes.ts'
import type { Chance } from '#realtime/testing/chance.ts'
import type { Lab } from '../../../../services/lab.ts'
import type { FakeClock } from '../../../../services/testing/fake-clock.ts'
import { ELHAM } from '../../../../services/testing/people.ts'
import { amountInNote } from '../dose-note.ts'
import { doseFormOf, recordedDose } from '../dose-rules.ts'
import { createMedicationRecords } from '../medication-records.ts'
import { createMedicineWrites, type MedicinePart, partOf } from '../medicine-writes.ts'
import {
  type EditMode,
  keepMedicineChanges,
  type MedicineWords,
  subjectOf,
  wordsOf,
} from '../unsent-medicines.ts'
import { createLine, type Sent } from './line.ts'

const AMOUNTS = ['1 ml', '2 ml', '3 ml']
const STRENGTHS = ['5 mg', '10 mg', '20 mg']
const NOTES = ['With food', 'With milk']
const PARTS = ['dose', 'texts', 'state', 'reminder'] as const

/** A dose as people tell it from another one. */
export const doseText = (medication: Medication) => {
  const { amountPerDose, frequency, times } = recordedDose(medication)
  return [amountPerDose, frequency, ...times].join(' ')
}

/** One press of a button, with the words that it sent. */
interface Press {
  part: MedicinePart
  at: number
  carries: unknown
  /** The parent has read that nothing was changed by it. */
  isDenied?: boolean
}

/** Something that a parent was told to be saved, by the field of the record. */
interface Belief {
  value: string
  pressedAt: number
  toldAt: number
}

/** A write that the service has made. */
export interface Landing {
  parent: string
  at: number
  pressedAt: number
  fields: Record<string, string>
}

const fieldsOf = (part: MedicinePart, body: Record<string, unknown>): Record<string, string> => {
  if (part === 'dose') return { dose: [body.amountPerDose, body.frequency, body.times].join(' ') }
  return part === 'texts'
    ? Object.fromEntries(Object.entries(body).map(([field, text]) => [field, String(text).trim()]))
    : {}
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
  landings: Landing[],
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
  const presses: Press[] = []
  const beliefs = new Map<string, Belief>()

  function check(sent: Sent): () => void {
    blameFor(sent)
    const fields = fieldsOf(sent.part, sent.body)
    const press = pressed
    return () => {
      if (press?.isDenied) blame(`was told that nothing is changed by ${sent.part}, which lands`)
      landings.push({ parent: name, at: clock.now(), pressedAt: press?.at ?? 0, fields })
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
    if (!isDose) return
    if (!read || line.readAt() < (pressed?.at ?? 0)) blame(`sends over an unread dose: ${sent}`)
    else if (!seen.has(doseText(read))) {
      blame(`replaces ${doseText(read)}, seen ${[...seen].join(' | ')}: ${sent}`)
    }
  }

  const fieldsAbout = (part: MedicinePart) => (part === 'dose' ? ['dose'] : ['strength', 'note'])

  function believe(part: MedicinePart, carries: unknown): void {
    const press = presses.findLast((one) => isSameContent(one.carries, carries))
    const words = part === 'dose' ? (carries as { schedule: object }).schedule : carries
    if (part !== 'dose' && part !== 'texts') return
    const pressedAt = press?.at ?? 0
    for (const [field, value] of Object.entries(fieldsOf(part, words as Record<string, unknown>))) {
      beliefs.set(field, { value, pressedAt, toldAt: clock.now() })
    }
  }

  const viewerOf = (part: MedicinePart) => ({
    onSaved(ended: Saved) {
      say(
        `reads ${part} saved${ended.isEarlier ? ' earlier' : ''}: ${JSON.stringify(ended.carries)}`,
      )
      believe(part, ended.carries)
      if (part === 'dose' || part === 'texts') seen.add(doseText(ended.result as Medication))
      screen?.onSaved[part](ended as never)
    },
    onFailed(failure: unknown, isUnsure: boolean) {
      say(`reads ${part} ${isUnsure ? 'unsure' : 'refused'}: ${failure}`)
      if (!isUnsure && pressed?.part === part) pressed.isDenied = true
      if (isUnsure) for (const field of fieldsAbout(part)) beliefs.delete(field)
    },
  })
  const viewers = Object.fromEntries(PARTS.map((part) => [part, viewerOf(part)])) as Record<
    MedicinePart,
    ReturnType<typeof viewerOf>
  >

  let screen: ReturnType<typeof createMedicineWrites> | null = null
  let leaves: (() => void)[] = []

  function press<Known>(part: MedicinePart, one: Write<unknown, Known>): void {
    const belongs = isPressing || running > 0
    const done = writes.write(partOf(shown()?.id ?? '', part), one, viewers[part])
    if (!belongs) return
    presses.push({ part, at: clock.now(), carries: one.carries })
    running++
    void done.finally(() => running--)
  }

  function act(part: MedicinePart, carries: unknown, run: () => void): void {
    say(`presses ${part}: ${JSON.stringify(carries)}`)
    pressed = { part, at: clock.now(), carries }
    isPressing = true
    run()
    isPressing = false
  }

  const isBusy = () =>
    running > 0 || [...writes.store.getState().writes.values()].some((w) => w.phase === 'running')
  /** The form says that another dose stands, and shows it. */
  const showsBoth = () => screen?.store.getState().isDoseChanged

  function open(): void {
    const medication = shown()
    if (screen || !medication) return
    screen = createMedicineWrites({
      records,
      changes,
      writes,
      press,
      amountLabel: () => 'Each time',
      medication,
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
    changes.change(subject, wordsOf(medication), typed, screen.awaited())
    for (const part of ['dose', 'texts'] as const) writes.discard(partOf(medication.id, part))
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
    if (showsBoth()) seen.add(doseText(medication))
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
    shown,
    open,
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
    readAgain: () => list.refetch(),
    end(): void {
      leave()
      writes.reset()
      list.destroy()
      cache.clear()
    },
  }
}

export type Parent = ReturnType<typeof createParent>
