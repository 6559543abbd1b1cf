import { execFileSync } from 'node:child_process'
import { report, test } from './measuring.ts'

interface Cost {
  whole: number
  /** What twice the messages cost, against once. */
  growth: number
}

test('taking in many messages', () => {
  const printed = execFileSync('node', ['src/realtime/testing/measure-costs.ts'], {
    encoding: 'utf8',
  })
  const { catchUp, patchList }: Record<'catchUp' | 'patchList', Cost> = JSON.parse(printed)
  report('2,000 missed messages into a chat of 5,000', catchUp.whole, 400, 'ms')
  report('The same, against 1,000 of them', catchUp.growth, 3, 'times')
  report('1,000 live messages into a list of 100 chats', patchList.whole, 100, 'ms')
  report('The same, against 500 of them', patchList.growth, 3, 'times')
})
