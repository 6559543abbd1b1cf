import { askShell } from './ask-shell.ts'
import type { ShellBridge, ShellListening } from './shell-bridge.ts'

/** Adds a listener to the shell. The result removes it, also before the shell has confirmed it. */
export function listenToShell(add: (shell: ShellBridge) => ShellListening): () => void {
  const listening = askShell(add)
  return () => void askShell(async () => (await listening)?.remove())
}
