import { expect, it } from 'vitest'
import { speakForThisPerson } from './last-token.ts'
import { useAuthStore } from './page-session.ts'

it('speaks for who has signed out with their last token, and never with that of the next', () => {
  const signIn = (userId: string, token: string) => useAuthStore.setState({ userId, token })
  signIn('maryam', 'first')
  const as = speakForThisPerson()
  signIn('maryam', 'renewed')
  expect(as()).toEqual({ headers: { Authorization: 'Bearer renewed' }, skipRefresh: false })
  useAuthStore.getState().clearAuth()
  signIn('amir', 'other')
  expect(as()).toEqual({ headers: { Authorization: 'Bearer renewed' }, skipRefresh: true })
})
