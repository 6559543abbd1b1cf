import type { RouteObject } from 'react-router'
import { expect, test } from 'vitest'
import { ADDRESSES } from '../../e2e/app/addresses.ts'
import { routeTable } from './routes.ts'

const addressesOf = (routes: RouteObject[], base = ''): string[] =>
  routes.flatMap(({ path = '', children }) => {
    const address = `/${`${base}/${path}`.split('/').filter(Boolean).join('/')}`
    return children ? addressesOf(children, address) : address
  })

test('a journey opens every address', () => {
  const switchedTo = (on: boolean, assistantShell: boolean) =>
    routeTable({
      assistantShell: () => assistantShell,
      rooms: () => on,
      skills: () => on,
      familyMembers: () => on,
      lumeth: () => on,
    })
  const tables = [switchedTo(true, false), switchedTo(true, true), switchedTo(false, false)]
  const addresses = new Set(tables.flatMap((table) => addressesOf(table)))
  expect([...addresses].sort()).toEqual([...ADDRESSES].sort())
})
