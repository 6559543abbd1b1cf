import { expect, test } from 'vitest'
import { isPageHeld } from '#core/page/hold-page.ts'
import { signOutRegistry } from '#core/session/on-sign-out.ts'
import {
  changeComment,
  changeUnsent,
  forgetSent,
  forgetUntouchedEdit,
  startEdit,
  unsentIn,
} from './unsent-messages.ts'

const voice = { file: new File(['hello'], 'voice.webm'), durationMs: 1000 }

test('what is begun in any conversation holds the page, until it is sent or its writer signs out', () => {
  changeUnsent('one', { text: 'Half a thought' })
  changeUnsent('other', { text: 'Hello', voice })
  changeComment('other', 'cakes', 'Half a comment')
  forgetSent('other')
  const comments = new Map([['cakes', 'Half a comment']])
  expect(unsentIn('other')).toMatchObject({ text: '', voice, comments })
  changeUnsent('one', { text: ' ' })
  expect(isPageHeld()).toBe(true)

  signOutRegistry.runNow('words')
  expect(unsentIn('other').voice).toBeNull()
  changeUnsent('other', { text: ' ' })
  expect(isPageHeld()).toBe(false)
})

test('a correction holds the page, and outlasts its window, once something was changed', () => {
  const replyingTo = { messageId: 'question', text: 'Which cake?', senderName: 'Sara' }
  changeUnsent('one', { replyingTo })
  startEdit('one', 'cakes', 'Bring two cakes')
  expect(unsentIn('one').replyingTo).toBeNull()
  expect(isPageHeld()).toBe(false)
  forgetUntouchedEdit('one')
  expect(unsentIn('one').editing).toBeNull()

  const editing = { messageId: 'cakes', text: 'Bring three cakes', isTouched: true }
  changeUnsent('one', { editing, replyingTo })
  expect(isPageHeld()).toBe(true)
  forgetUntouchedEdit('one')
  expect(unsentIn('one')).toMatchObject({ editing, replyingTo })
  signOutRegistry.runNow('words')
  expect(unsentIn('one')).toMatchObject({ editing: null, replyingTo: null })
  expect(isPageHeld()).toBe(false)
})
