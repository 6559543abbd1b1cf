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

/** @param {string[]} names the first that is there */
function findProgram(...names) {
  const folders = (process.env.PATH ?? '').split(delimiter).filter(Boolean)
  return names.flatMap((name) => folders.map((folder) => join(folder, name))).find(isProgram)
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
  return findProgram(...NAMES)
}

/** Safari's engine, which Debian offers as a small browser with a driver, and a screen for its window. */
export const hasWebKit = () => ['WebKitWebDriver', 'Xvfb'].every((name) => findProgram(name))

const folder = fileURLToPath(new URL('../.cache/chromium-90/', import.meta.url))

/** The oldest engine that Quorel supports, as a browser that today's test tool can still drive. */
export const oldEngine = {
  folder,
  executable: join(folder, 'chromium'),
  libraries: join(folder, 'lib'),
  /** The engine was only ever built for Linux on x64. */
  runsHere: process.platform === 'linux' && process.arch === 'x64',
}
