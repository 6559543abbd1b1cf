// Android keeps a call alive in the background only while a notice says so.

import { askShell } from '#core/config/ask-shell.ts'
import { useCallStore } from '#core/live/call-store.ts'
import { useHostedSessionStore } from '#core/live/hosted-session-store.ts'

interface SessionSignal {
  kind: 'call' | 'hosted'
  video: boolean
}

type NoticeTexts = (kind: SessionSignal['kind']) => { title: string; body: string }

/** Null while nothing is under way. */
function sessionSignal(): SessionSignal | null {
  if (useHostedSessionStore.getState().active) return { kind: 'hosted', video: true }
  const { activeSession } = useCallStore.getState()
  return activeSession && { kind: 'call', video: activeSession.call.kind === 'video' }
}

export function installCallSession(textsFor: NoticeTexts): () => void {
  let current: SessionSignal | null = null

  async function show(signal: SessionSignal): Promise<void> {
    const { kind, video } = signal
    await askShell((shell) => shell.CallSession.requestMediaPermissions({ video }))
    // The call may have ended while the question was open.
    if (signal !== current) return
    await askShell((shell) => shell.CallSession.start({ ...textsFor(kind), video }))
  }

  const hide = () => askShell((shell) => shell.CallSession.stop())

  function follow(): void {
    const signal = sessionSignal()
    if (signal?.kind === current?.kind) return
    current = signal
    void (signal ? show(signal) : hide())
  }

  const stops = [useCallStore.subscribe(follow), useHostedSessionStore.subscribe(follow)]
  follow()
  return () => {
    for (const stop of stops) stop()
    current = null
    void hide()
  }
}
