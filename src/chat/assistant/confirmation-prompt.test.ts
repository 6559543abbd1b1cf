import { expect, it } from 'vitest'
import { isAssistantConfirmationPrompt } from './confirmation-prompt.ts'

it.each([
  ['Confirm the reminder?\nACT-AB12CD', true],
  ['یادآوری را تایید می‌کنید؟ ACT-AB12CD', true],
  ['Confirm: delete «the cancelled visit»? ACT-AB12CD', true],
  ['Please confirm the reminder.', false],
  ['Confirmed, and carried out. ACT-AB12CD', false],
  ['تایید شد و انجام شد. ACT-AB12CD', false],
  ['Shall I? ACT-AB12CD', false],
  ['Confirm? ACT-AB12CDE', false],
])('%s: %s', (text, isPrompt) => {
  expect(isAssistantConfirmationPrompt(text)).toBe(isPrompt)
})

it('costs nothing for thousands of quotation marks', () => {
  const before = process.threadCpuUsage()
  isAssistantConfirmationPrompt(`confirm ACT-AB12CD ${'«“"'.repeat(50_000)}`)
  const { user, system } = process.threadCpuUsage(before)
  expect((user + system) / 1000, 'milliseconds of work').toBeLessThan(200)
})
