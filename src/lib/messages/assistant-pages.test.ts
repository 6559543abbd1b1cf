import { expect, it } from 'vitest'
import { isAssistantPagePath, pageCardFor } from './assistant-pages.ts'

it('offers only pages that this deployment has', () => {
  const on = (skills: boolean, assistantShell: boolean) => ({
    skills: () => skills,
    assistantShell: () => assistantShell,
  })
  expect(pageCardFor('today', on(true, true))?.target).toBe('/today')
  expect(pageCardFor('today', on(true, false))).toBeNull()
  expect(pageCardFor('connect-therapist', on(false, true))).toBeNull()
  expect(pageCardFor('settings', on(false, false))?.nameKey).toBe('settings')
  expect(pageCardFor('faq', on(true, true))).toBeNull()
})

it.each([
  ['/settings/', true],
  ['/journey', true],
  ['/help/faq', true],
  ['/journey/path', false],
  ['/', false],
])('knows whether the assistant can have led to %s', (path, expected) => {
  expect(isAssistantPagePath(path)).toBe(expected)
})
