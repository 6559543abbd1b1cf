import { expect, test, vi } from 'vitest'
import { appLinkPath, followShellNavigation, shellNavigate } from './shell-navigation.ts'

test('a link that opens the app leads nowhere but into the app', () => {
  vi.stubGlobal('window', new EventTarget())
  vi.stubGlobal('location', { origin: 'https://localhost' })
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
