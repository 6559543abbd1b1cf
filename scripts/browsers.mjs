// Which browsers the tests drive. Plain JavaScript: prepare.mjs needs it before any package is there.
import { accessSync, constants, statSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

/** @param {string} path */
function isProgram(path) {
  try {
    accessSync(path, constants.X_OK)
    return statSync(path).isFile()
  } catch {
    return false
  }
}

/**
 * The Chromium of this machine. Without one the test tool takes its own, so the answer can be
 * handed to it as it is.
 *
 * @returns {string | undefined}
 */
export function findChromium() {
  const chosen = process.env.QUOREL_CHROMIUM
  if (chosen) return chosen
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean)
  return NAMES.flatMap((name) => folders.map((folder) => join(folder, name))).find(isProgram)
}

const folder = fileURLToPath(new URL('../.cache/chromium-90/', import.meta.url))

/** The oldest engine that Quorel supports, as a browser that today's test tool can still drive. */
export const oldEngine = {
  folder,
  executable: join(folder, 'chromium'),
  libraries: join(folder, 'lib'),
  /** The engine was only ever built for Linux on x64. */
  runsHere: process.platform === 'linux' && process.arch === 'x64',
}
