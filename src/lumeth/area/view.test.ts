/*
 * Checks that reading a view from the query and writing it back agree, and that a link with an
 * empty, absent or unknown part falls back to a list.
 */
import { expect, test } from 'vitest'
import { lumethParamsFromView, lumethViewFromParams, lumethViewKey } from './view.ts'

const viewAt = (search: string) => lumethViewFromParams(new URLSearchParams(search))

test.each([
  ['', 'list'],
  ['&view=requests', 'connections'],
  ['&view=hostForm', 'hostForm'],
  ['&view=windows', 'windows'],
  ['&view=window&window=w1', 'window:w1'],
  ['&view=host&uid=u1', 'hostPage:u1'],
  ['&view=careRequest&uid=u1', 'careRequest:u1'],
  ['&view=shared&person=p1', 'shared:p1'],
])('area=lumeth%s leads to %s, and back', (rest, key) => {
  // `from=push` is added to the input alone. The query written back lacks it, so parameters that
  // name no view are dropped.
  const view = viewAt(`area=lumeth${rest}&from=push`)
  expect(lumethViewKey(view)).toBe(key)
  expect(String(new URLSearchParams(lumethParamsFromView(view) ?? {}))).toBe(`area=lumeth${rest}`)
})

test.each([
  ['view=window&window=', 'windows'],
  ['view=host', 'list'],
  ['view=careRequest&uid=', 'list'],
  ['view=shared&uid=u1', 'list'],
  ['view=address', 'list'],
])('the broken link %s leads to the %s', (search, name) => {
  expect(viewAt(search)).toEqual({ name })
})
