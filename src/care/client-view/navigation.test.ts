import { expect, test } from 'vitest'
import { type ClientNavigation, clientNavigation } from './navigation.ts'

type Move = (way: ClientNavigation) => void

/** What is shown in a tab whose first entry has this query: at first, and after each move. */
function walk(address: string, moves: Move[]): string[] {
  const entries: { query: string | Record<string, string>; state?: unknown }[] = [
    { query: address },
  ]
  let isClosed = false
  const here = () => {
    const [entry] = entries
    if (!entry) throw new Error('The step back has left the app.')
    return clientNavigation(new URLSearchParams(entry.query), entry.state, {
      push: (query, state) => entries.unshift({ query, state }),
      replace: (query, state) => Object.assign(entry, { query, state }),
      back: () => entries.shift(),
      close: () => {
        isClosed = true
      },
    })
  }
  return [null, ...moves].map((move) => {
    move?.(here())
    return isClosed ? 'list' : [here().tab, here().node].filter(Boolean).join(' ')
  })
}

const back: Move = (way) => way.clientBack()
const seeBranch: Move = (way) => way.seeBranch()
const closeStep: Move = (way) => way.closeStep()
const ask: Move = (way) => way.openClientTab('ask', 'motor')
const step: Move = (way) => way.openClientTab('branch', 'motor', 'm2')

test.each<[string, Move[], string[]]>([
  ['tab=branch', [back], ['map', 'list']],
  ['tab=ask&branch=', [], ['map']],
  ['tab=roadmap&branch=motor', [], ['map']],
  ['node=m2', [], ['map']],
  ['tab=life&branch=motor&node=m2', [back], ['life', 'map']],
  ['tab=tasks&branch=motor&node=m2', [], ['tasks']],
  ['tab=ask&branch=motor&node=m2', [back, back, back], ['ask', 'branch', 'map', 'list']],
  ['tab=ask&branch=motor', [seeBranch, back], ['ask', 'branch', 'map']],
  ['', [ask, seeBranch, back, back], ['map', 'ask', 'branch', 'map', 'list']],
  ['', [ask, back], ['map', 'ask', 'map']],
  ['', [step, closeStep], ['map', 'branch m2', 'map']],
  ['branch=motor&node=m2', [closeStep, back], ['map m2', 'map', 'list']],
  ['tab=branch&branch=motor&node=m2', [closeStep, back], ['branch m2', 'branch', 'map']],
])('the way on from "?%s" (%#)', (address, moves, shown) => {
  expect(walk(address, moves)).toEqual(shown)
})
