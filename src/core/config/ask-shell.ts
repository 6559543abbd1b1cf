import { type ShellBridge, shellBridge } from './shell-bridge.ts'

/** Makes a call to the shell whose failure changes nothing. An older shell may lack it altogether. */
export async function askShell<Answer>(
  call: (shell: ShellBridge) => Promise<Answer>,
): Promise<Answer | undefined> {
  try {
    const shell = shellBridge()
    return shell && (await call(shell))
  } catch {
    return undefined
  }
}

/** Routes the sound of a call to the phone's loudspeaker, or back to its earpiece. */
export function setShellSpeaker(on: boolean): Promise<void> {
  return askShell((shell) => shell.CallSession.setSpeaker({ on }))
}
