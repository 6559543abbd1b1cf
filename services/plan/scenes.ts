import { createStorage } from '../attachments/storage.ts'
import { MINUTE_MS } from '../centres/calendar.ts'
import { createCentreStore } from '../centres/store.ts'
import type { Ground } from '../ground/ground.ts'
import type { DriverTools } from '../ground/service.ts'
import { REZA } from '../testing/people.ts'
import { createHosting } from './hosted.ts'
import { evidenceOf } from './progress.ts'
import { addTask, heldBy, type SeededTask } from './seed/weeks.ts'
import { createSteps, type NewSession } from './steps.ts'

interface Scene {
  /** The id of a centre; "baran" unless said. */
  centre?: string
  /** The centre has only invited the family, or the connection is over. */
  connection?: 'invited' | 'ended'
  /** A record of its own, although the family has one at this centre. */
  isSecondRecord?: boolean
  /** Where either is given, the plan holds these steps and no others. */
  sessions?: NewSession[]
  tasks?: SeededTask[]
}

export function createSceneDriver(ground: Ground, { person }: DriverTools) {
  const store = createCentreStore(ground)
  const steps = createSteps(ground)
  const storage = createStorage(ground)

  function addSession(patientRef: string, given: NewSession): string {
    const holder = given.destination === 'hosted' && heldBy(ground, REZA)
    return steps.addSession(patientRef, { ...holder, ...given }).id
  }

  /** Two that are made at one moment still follow each other: the client goes by who came first. */
  function connect(uid: string, patient: Parameters<typeof store.connect>[1]) {
    const last = store.connections.where((one) => one.uid === uid).at(-1)
    const soonest = last ? Date.parse(last.acceptedAt) + 1 : 0
    const acceptedAt = new Date(Math.max(ground.clock.now(), soonest)).toISOString()
    return store.connect(uid, patient, acceptedAt)
  }

  /** A family's plan with a centre, to which it is connected by this call if it never was. */
  function plan(phone: string, scene: Scene = {}) {
    const { centre = 'baran', connection, sessions = [], tasks = [] } = scene
    const { uid } = person(phone)
    const known = scene.isSecondRecord
      ? undefined
      : store.connections.where((one) => one.uid === uid && one.clinicId === centre).at(-1)
    const patient = known ? store.patients.get(known.patientRef) : store.admitChildOf(uid, centre)
    const patientRef = patient.id

    if (scene.sessions || scene.tasks) {
      for (const table of [steps.sessions, steps.tasks]) {
        for (const { id } of table.where((one) => one.patientRef === patientRef)) table.remove(id)
      }
    }
    const createdAt = known?.endedAt ? Date.parse(known.endedAt) : ground.clock.now()
    const sessionIds = sessions.map((one) => addSession(patientRef, { createdAt, ...one }))
    const taskIds = tasks.map((one) => addTask(ground, patientRef, { createdAt, ...one }))

    const invitation = connection === 'invited' ? store.invite(uid, patient) : undefined
    const link = invitation ? known : (known ?? connect(uid, patient))
    if (link && connection === 'ended') store.end(link.id, 'ended_by_clinic')

    return {
      clinicId: centre,
      patientRef,
      connectionId: link?.id,
      invitationId: invitation?.id,
      sessionIds,
      taskIds,
      addSession: (given: NewSession = {}) => addSession(patientRef, given),
      addTask: (given: SeededTask = {}) => addTask(ground, patientRef, given),
    }
  }

  /** A session or booking: what is true of it, with its report and the family's feedback. */
  const planSession = (id: string) => ({
    read: () => steps.sessions.get(id),
    change: (changes: Parameters<typeof steps.sessions.change>[1]) =>
      void steps.sessions.change(id, changes),
    /** The practitioner of a hosted session, who names guests by their user ids. */
    host() {
      const { place, host } = createHosting(ground).open(id)
      return { ...place, ...host }
    },
    /** The services' time cannot leap with a page's: the session comes nearer instead. */
    startIn: (minutes: number) => void steps.move(id, ground.clock.now() + minutes * MINUTE_MS),
  })

  const planTask = (id: string) => ({
    /** The newest first. */
    progress: () => steps.progressOf(id),
    /** As on another device of the family. */
    complete: (note?: string) => void steps.record(id, { note }),
    /** Every file that was announced for it. */
    uploads: () =>
      evidenceOf(ground, id).map(({ id, filename, size, completed }) => ({
        id,
        filename,
        size,
        hasArrived: storage.hasArrived(id),
        isComplete: Boolean(completed),
      })),
  })

  return { plan, planSession, planTask }
}
