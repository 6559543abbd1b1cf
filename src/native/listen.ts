import { askShell } from '#core/config/ask-shell.ts'
import type { ShellBridge, ShellListening } from '#core/config/shell-bridge.ts'

/** Adds a listener to the shell. The result removes it, also before the shell has confirmed it. */
export function listen(add: (shell: ShellBridge) => ShellListening): () => void {
  const listening = askShell(add)
  return () => void askShell(async () => (await listening)?.remove())
}
