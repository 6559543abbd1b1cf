import { expect, test, vi } from 'vitest'
import { openTold } from '../cache/page-return.ts'
import { signOutRegistry } from '../session/on-sign-out.ts'
import { useAuthStore } from '../session/page-session.ts'
import { appLinkPath, followShellNavigation, shellNavigate } from './shell-navigation.ts'

vi.stubGlobal('window', new EventTarget())
vi.stubGlobal('location', { origin: 'https://localhost' })

test('the last path that nobody heard is opened once, and never for the next person', () => {
  const opened: string[] = []
  const listenAWhile = () => followShellNavigation((path) => opened.push(path))()
  shellNavigate('/chat/1')
  shellNavigate('/care-invite/a#code')
  listenAWhile()
  listenAWhile()
  shellNavigate('/chat/2')
  signOutRegistry.runNow('stores')
  listenAWhile()
  // A notification that was left standing is tapped on the sign-in page.
  openTold('/chat/3')
  listenAWhile()
  expect(opened).toEqual(['/care-invite/a#code'])
  useAuthStore.setState({ token: 'kept' })
  openTold('/chat/4')
  listenAWhile()
  expect(opened).toContain('/chat/4')
})

test('a link that opens the app leads nowhere but into the app', () => {
  const opened: string[] = []
  const stop = followShellNavigation((path) => opened.push(path))
  const open = (address: string) =>
    shellNavigate(appLinkPath(address, ['app.quorel.example']) ?? 'not ours')

  open('https://app.quorel.example/chat/1?x=2#m')
  open('https://app.quorel.example//evil.example/x')
  open('https://evil.example/chat/2')
  stop()
  open('https://app.quorel.example/chat/3')

  expect(opened).toEqual(['/chat/1?x=2#m'])
})
