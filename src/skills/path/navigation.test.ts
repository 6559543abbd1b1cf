/*
 * Checks where growthNavigation leads, using a small browser history kept in an array. Each case
 * starts from one address, makes its moves in turn and compares the place after each of them with
 * the expected one.
 */
import { expect, test } from 'vitest'
import { type GrowthNavigation, growthNavigation } from './navigation.ts'

type Move = (path: GrowthNavigation) => void

/** Moves through a tab whose first entry is this address, and says after each move where it is. */
function walk(address: string, ...moves: Move[]): string[] {
  // The last entry is the current one. A single entry stands for a link opened from outside: going
  // back must not pop it, or here throws.
  const entries: { query: URLSearchParams; state?: unknown }[] = [
    { query: new URLSearchParams(address) },
  ]
  let isClosed = false
  // Builds the navigation anew from the current entry, as a render would. The replace callback
  // changes that entry in place and overwrites its state too, even with undefined.
  const here = () => {
    const entry = entries[entries.length - 1]
    if (!entry) throw new Error('The step back has left the app.')
    return growthNavigation(entry.query, entry.state, {
      push: (query, state) => entries.push({ query: new URLSearchParams(query), state }),
      replace: (query, state) => Object.assign(entry, { query: new URLSearchParams(query), state }),
      back: () => entries.pop(),
      close: () => {
        isClosed = true
      },
    })
  }
  // here is called twice, since the navigation that made the move still describes the old place.
  return moves.map((move) => {
    move(here())
    const { screen, branch, node } = here()
    return isClosed ? 'closed' : [screen, branch, node].filter(Boolean).join(' ')
  })
}

const back: Move = (path) => path.back()
const seeBranch: Move = (path) => path.seeBranch()
const closeStep: Move = (path) => path.closeStep()
const ask: Move = (path) => path.open('ask', 'motor')
const step: Move = (path) => path.openStep('motor', 'motor_2')

// Each row holds a title, the first address, the moves and one expected place per move. The last
// case uses a move that does nothing, just to read where its address lands.
test.each<[string, string, Move[], string[]]>([
  [
    'a link from outside is climbed',
    'tab=ask&branch=motor',
    [back, back, back, back],
    ['branch motor', 'map', 'today', 'closed'],
  ],
  [
    'also after its questions have led to the branch',
    'tab=ask&branch=motor',
    [seeBranch, back, back],
    ['branch motor', 'map', 'today'],
  ],
  [
    'questions asked from today lead to the branch, and back to today',
    '',
    [ask, seeBranch, back, back],
    ['ask motor', 'branch motor', 'today', 'closed'],
  ],
  [
    'questions asked from the branch do not leave it in the history twice',
    'tab=path&branch=motor',
    [ask, seeBranch, back],
    ['ask motor', 'branch motor', 'map'],
  ],
  [
    'a step opens over its screen, and leaves no entry behind',
    'tab=roadmap',
    [step, closeStep, back],
    ['roadmap motor motor_2', 'roadmap', 'today'],
  ],
  [
    'a step from outside closes where it is',
    'branch=motor&node=motor_2',
    [closeStep, back],
    ['today motor', 'closed'],
  ],
  ['a step without its branch opens nothing', 'tab=ask&node=motor_2', [() => {}], ['map']],
])('%s', (_, address, moves, places) => {
  expect(walk(address, ...moves)).toEqual(places)
})
