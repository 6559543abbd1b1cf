/*
 * Turns the text lines of the branches into a map of steps and serves it whole, by branch or by
 * step. A step's key comes from its position, so a line put in between renames all steps after it
 * in that branch, and stored events and picks would then point at other steps. Built maps stay in
 * memory by size and are shared by all callers, so their branches and steps must not be changed in
 * place.
 */
import { text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal, route } from '../ground/router.ts'
import { BRANCH_TEXTS, type BranchText } from './seed/branches.ts'

/** Empty but for a benchmark: the map itself is code. */
export const mapSchema = 'CREATE TABLE skillsMapSize (stepsPerBranch INTEGER) STRICT;'

export interface Step {
  key: string
  label: string
  branch: string
  branchTitle: string
  sequence: number
  kind: 'ladder' | 'profile'
  fromMonths: number
  /**
   * The words after the months in the head of the line. "side" sets the kind, and "home" keeps the
   * practitioner out of confirm.
   */
  marks: string[]
  title: string
  does: string
  confirm: ('guardian' | 'practitioner')[]
  practices: { key: string; title: string; setting: string; how: string; dose: string | null }[]
}

export interface Branch {
  key: string
  title: string
  summary: string
  order: number
  steps: Step[]
}

/**
 * One object shared by every step, so a change to it shows in all of them.
 */
const IN_PASSING = {
  key: 'in_passing',
  title: 'در دل کارهای روزانه',
  setting: 'both',
  how: 'هر جا فرصتش پیش آمد، اول خودتان نشان بدهید. کمی صبر کنید و فقط به اندازهٔ نیاز کمک کنید.',
  dose: null,
}

function stepOf(branch: BranchText, order: number, line: string, sequence: number): Step {
  // A line holds five parts divided by " | ": head, title, does, practice and how. A missing part
  // becomes an empty string. The head "18 side" gives 18 months and the mark "side".
  const [head = '', title = '', does = '', practice = '', how = ''] = line.split(' | ')
  const [months, ...marks] = head.split(' ')
  // The two are decided apart: the branch brings in the guardian, and the line brings in the
  // practitioner unless it is marked "home".
  const confirm: Step['confirm'] = branch.familyConfirms ? ['guardian'] : []
  if (!marks.includes('home')) confirm.push('practitioner')
  return {
    key: `${branch.key}_${sequence}`,
    label: `${order}.${sequence}`,
    branch: branch.key,
    branchTitle: branch.title,
    sequence,
    kind: marks.includes('side') ? 'profile' : 'ladder',
    fromMonths: Number(months),
    marks,
    title,
    does,
    confirm,
    practices: [
      { key: 'play', title: practice, setting: 'home', how, dose: 'روزی ۵ تا ۱۰ دقیقه' },
      IN_PASSING,
    ],
  }
}

/** With a size, each ladder is stretched to it by repeating its steps. */
function buildMap(size?: number) {
  const branches = BRANCH_TEXTS.map((branch, index): Branch => {
    let lines = branch.steps.trim().split(/\n\s*/)
    if (size) {
      // Side steps are left out of a stretched map, so it holds ladder steps only.
      const ladder = lines.filter((line) => !/^\d+ side/.test(line))
      lines = Array.from(
        { length: size },
        (_, at) => ladder[Math.floor((at * ladder.length) / size)] ?? '',
      )
    }
    const { key, title, summary } = branch
    const steps = lines.map((line, at) => stepOf(branch, index + 1, line, at + 1))
    return { key, title, summary, order: index + 1, steps }
  })
  const steps = new Map(branches.flatMap(({ steps }) => steps.map((step) => [step.key, step])))

  // Turns a failed lookup into a 422, so callers of branch and step never get undefined.
  function found<One>(one: One | undefined, key: string): One {
    if (!one) throw new Refusal(422, `${key} is not on the map`, { code: 'NOT_ON_MAP' })
    return one
  }

  return {
    branches,
    branch: (key: string) =>
      found(
        branches.find((branch) => branch.key === key),
        key,
      ),
    step: (key: string) => found(steps.get(key), key),
  }
}

const maps = new Map<number | undefined, ReturnType<typeof buildMap>>()

/** Steps are named by their branch and their line in it: "motor_3". */
export function mapOf({ db }: Ground) {
  // Without a row the size is undefined, which builds the map unstretched and is also its key in
  // the cache. The size is read at each call, so a new one takes effect at the next.
  const size = db.get<{ stepsPerBranch: number }>('SELECT * FROM skillsMapSize')?.stepsPerBranch
  const map = maps.get(size) ?? buildMap(size)
  maps.set(size, map)
  return map
}

/**
 * The id of a practice tool is built like the toolId in the home plan, such as "motor_3.play"; the
 * two must stay alike. Practice keys must not be "chart", "show" or "session_protocol", or two
 * tools would share an id.
 */
export function toolsOf({ key, title, practices }: Step) {
  const tool = (name: string, type: string, title: string, body: string) => ({
    id: `${key}.${name}`,
    type,
    title,
    body,
  })
  return [
    ...practices.map(({ key, title, how }) => tool(key, 'practice', title, how)),
    tool('chart', 'printable', 'جدول هفته', 'هر روزی که تمرین کردید، یک خانه را با هم رنگ کنید.'),
    tool(
      'show',
      'evidence',
      `عکس یا ویدیو از «${title}»`,
      'از یک بار تمرین در خانه، همان‌طور که پیش می‌رود، عکس یا ویدیوی کوتاهی بگیرید.',
    ),
    tool(
      'session_protocol',
      'practice',
      'ساختار جلسه',
      'با بازی دلخواه کودک شروع کنید. پنج فرصت بسازید و کمک را کم‌کم بردارید. در پایان، تمرین خانه را به خانواده نشان بدهید.',
    ),
  ]
}

export function mapRoutes(ground: Ground) {
  const byKey = { bearer: true, params: { key: text() } } as const
  // Sends the number of steps in place of the steps themselves, which are fetched one at a time by
  // key.
  const describe = ({ steps, ...branch }: Branch) => ({ ...branch, nodeCount: steps.length })
  return [
    route('GET', '/v1/map', { bearer: true }, () => ({
      branches: mapOf(ground).branches.map(describe),
    })),

    route('GET', '/v1/map/branches/:key', byKey, ({ params }) => ({
      branch: describe(mapOf(ground).branch(params.key)),
    })),

    route('GET', '/v1/map/nodes/:key', byKey, ({ params }) => {
      const step = mapOf(ground).step(params.key)
      const { key, label, branch, title, does, practices, confirm } = step
      // The text of "does" is set into a sentence after "the child", so it must read on from there
      // and carry no full stop.
      const concept = `در این پله، کودک ${does}.`
      return { key, label, branch, title, concept, practices, confirm, tools: toolsOf(step) }
    }),
  ]
}
