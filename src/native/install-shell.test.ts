import { expect, onTestFinished, test, vi } from 'vitest'
import { queryClient } from '#core/cache/query-client.ts'
import { setLanguage } from '#core/language/language.ts'
import { useCallStore } from '#core/live/call-store.ts'
import { useHostedSessionStore } from '#core/live/hosted-session-store.ts'
import type { CallRecord } from '#core/records/call.ts'
import { installShell } from './install-shell.ts'
import { after, inShell, settled } from './testing/in-shell.ts'

vi.mock('./live-update.ts', () => Promise.reject(new Error('The file is missing.')))

const calls = useCallStore.getState()
const hosted = useHostedSessionStore.getState()
const call = (kind: CallRecord['kind']) => ({ callId: 'c1', kind }) as CallRecord

/** Neither a status bar nor live updates work here, and nothing else may suffer from it. */
async function start() {
  const shell = inShell()
  shell.phone.answers.setStatusBarStyle = () => Promise.reject(new Error('There is none.'))
  await setLanguage('en')
  const stop = await installShell({ onReady() {}, onNeedsAppUpdate() {} })
  onTestFinished(() => {
    stop()
    calls.endSession(null)
  })
  return { ...shell, stop }
}

test('a return after more than a minute reads everything again', async () => {
  const { emit, stop } = await start()
  const refresh = vi.spyOn(queryClient, 'invalidateQueries')
  async function refreshesAfter(awayMs: number) {
    refresh.mockClear()
    emit('pause')
    await vi.advanceTimersByTimeAsync(awayMs)
    emit('resume')
    return refresh.mock.calls.length
  }
  expect(await refreshesAfter(60_000)).toBe(0)
  expect(await refreshesAfter(60_001)).toBe(1)
  stop()
  expect(await refreshesAfter(60_001)).toBe(0)
})

test('the notice follows the call, and a hosted session wins over it', async () => {
  const { phone } = await start()
  phone.answers.requestMediaPermissions = () => Promise.reject(new Error('Refused.'))
  for (const step of [
    () => calls.startSession(call('audio'), 'caller'),
    () => calls.updateActiveCall(call('video')),
    () => hosted.enterSession({ stepId: 's1', roomId: 'r1', eventId: 'e1' }),
    () => hosted.exitSession('s1'),
    () => calls.endSession(null),
  ]) {
    step()
    await settled()
  }
  const body = 'Tap to return to Quorel'
  expect(phone.asked('start')).toEqual([
    { title: 'Call in progress', body, video: false },
    { title: 'Online session in progress', body, video: true },
    { title: 'Call in progress', body, video: true },
  ])
  expect(phone.asked('stop')).toHaveLength(1)
})

test('a call that ends while the phone asks for the microphone gets no notice', async () => {
  const { phone } = await start()
  phone.answers.requestMediaPermissions = () => after(5000)
  calls.startSession(call('audio'), 'caller')
  calls.endSession(null)
  await vi.advanceTimersByTimeAsync(5000)
  expect(phone.asked('start')).toEqual([])
})
