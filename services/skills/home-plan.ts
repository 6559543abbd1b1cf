/*
 * Keeps the practices picked for a child and works out how often each was done. The table holds
 * the picks alone; the counts come from the event log at every read, so a log that is taken back
 * drops out by itself. Picks and logs meet by step key and practice title, which binds what the
 * log call writes to what the plan reads. Both the list and the answer to a new pick leave out
 * branches that the visitor does not see.
 */
import { Malformed, oneOf, optional, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { route } from '../ground/router.ts'
import { BY_ID, conflict } from '../journey/store.ts'
import { createEvents } from './events.ts'
import { mapOf, type Step } from './map.ts'
import { DAY_MS } from './standing.ts'
import { summariesOf } from './summaries.ts'
import { clientEventId, PROFILE, type Visit, visit } from './visit.ts'

export const homePlanSchema = `
  CREATE TABLE homePlans (
    id TEXT PRIMARY KEY, profileId TEXT, nodeKey TEXT, practiceKey TEXT
  ) STRICT;
`

const TEHRAN_MS = 3.5 * 60 * 60 * 1000
/**
 * Numbers the calendar days of Tehran, at a fixed offset of three and a half hours. The day turns
 * at 20:30 UTC: 20:29 and 20:31 fall on different days.
 */
const dayOf = (instant: number) => Math.floor((instant + TEHRAN_MS) / DAY_MS)

/**
 * Serves requests and stored picks alike. A key that picks still use must stay on its step, or
 * reading that plan throws.
 */
function practiceOf(step: Step, key: string) {
  const practice = step.practices.find((one) => one.key === key)
  if (!practice) throw new Malformed('practiceKey', 'is no practice of this step')
  return practice
}

/** The practices that a family has picked, and how often they did them. */
export function createHomePlan(ground: Ground) {
  const { db, clock, random } = ground

  function of(profileId: string) {
    const logged = createEvents(ground)
      .of(profileId)
      .filter(({ type, retracted }) => type === 'practice_logged' && !retracted)
    return db
      .all<{ id: string; nodeKey: string; practiceKey: string }>(
        'SELECT id, nodeKey, practiceKey FROM homePlans WHERE profileId = ? ORDER BY rowid',
        profileId,
      )
      .map((pick) => {
        const step = mapOf(ground).step(pick.nodeKey)
        const { title, how } = practiceOf(step, pick.practiceKey)
        // The log holds the title and not the key. A practice logged by a free title with the very
        // same words counts too, while a title reworded on the map no longer matches its earlier
        // logs.
        const done = logged.filter(
          ({ nodeKey, detail }) => nodeKey === step.key && detail === title,
        )
        // Counts calendar days, not spans of 24 hours: something done yesterday at 23:00 is 1 day
        // ago at 01:00. Today is 0, so "days < 7" takes in today and the six days before it.
        const daysAgo = done.map(({ at }) => dayOf(clock.now()) - dayOf(at))
        // The events come oldest first, so the last match is the latest. It is undefined when
        // nothing was logged.
        const last = done.at(-1)
        return {
          ...pick,
          nodeLabel: step.label,
          nodeTitle: step.title,
          branchKey: step.branch,
          toolId: `${step.key}.${pick.practiceKey}`,
          title,
          how,
          familySummary: `تمرین «${title}» برای «${step.title}»`,
          setting: 'home',
          timesPerWeek: 5,
          lastDoneAt: last ? new Date(last.at).toISOString() : null,
          doneThisWeek: daysAgo.filter((days) => days < 7).length,
          doneToday: daysAgo.includes(0),
        }
      })
  }

  // Checks neither key, and the same practice may be added twice under two ids. Callers must pass
  // a practice of that step, because the next reading of the plan looks it up.
  function add(profileId: string, nodeKey: string, practiceKey: string): string {
    const id = random.id()
    db.put('homePlans', { id, profileId, nodeKey, practiceKey })
    return id
  }

  const seenBy = (at: Visit) => of(at.profile.id).filter(({ branchKey }) => at.sees(branchKey))

  const routes = [
    route('GET', `${PROFILE}/plan`, BY_ID, ({ caller, params }) => ({
      items: seenBy(visit(ground, caller, params.id)),
    })),

    route(
      'POST',
      `${PROFILE}/plan`,
      { ...BY_ID, body: { nodeKey: text(), practiceKey: text(), setting: oneOf('home') } },
      ({ caller, params, body }) => {
        const at = visit(ground, caller, params.id)
        at.allow('guardian')
        const step = at.step(body.nodeKey)
        const added = add(at.profile.id, step.key, practiceOf(step, body.practiceKey).key)
        // Read back through the plan, so the new item has the same fields as in the list.
        return seenBy(at).find(({ id }) => id === added)
      },
    ),

    route(
      'POST',
      `${PROFILE}/plan/:planId/end`,
      { bearer: true, params: { id: text(), planId: text() }, body: { clientEventId } },
      ({ caller, params, body }) => {
        const at = visit(ground, caller, params.id)
        at.allow('guardian')
        return at.once(body, () => {
          // The profile is part of the condition, so the id of another child's pick deletes
          // nothing and ends in the conflict, as does a pick already ended.
          const sql = 'DELETE FROM homePlans WHERE id = ? AND profileId = ?'
          if (db.run(sql, params.planId, at.profile.id)) return {}
          throw conflict('PLAN_ENDED', 'This is not in the plan')
        })
      },
    ),

    route(
      'POST',
      `${PROFILE}/practices/log`,
      {
        ...BY_ID,
        body: {
          nodeKey: text(),
          practiceKey: optional(text()),
          title: optional(text()),
          setting: oneOf('home', 'clinic', 'school', 'app', 'other'),
          clientEventId,
        },
      },
      ({ caller, params, body }) => {
        // Equal truth means both or neither were given; exactly one must be.
        if (Boolean(body.practiceKey) === Boolean(body.title)) {
          throw new Malformed('body', 'must hold either a practiceKey or a title')
        }
        const at = visit(ground, caller, params.id)
        at.allow('guardian', 'confirm', 'log')
        return at.once(body, () => {
          const step = at.step(body.nodeKey)
          // A key is turned into its title here, since the plan compares titles when it counts.
          const detail = body.practiceKey ? practiceOf(step, body.practiceKey).title : body.title
          const event = at.record({ type: 'practice_logged', nodeKey: step.key, detail })
          return { seq: event.seq, ...summariesOf(step, event) }
        })
      },
    ),
  ]

  return { routes, of, add, seenBy }
}
