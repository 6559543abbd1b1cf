import { execFileSync } from 'node:child_process'

/**
 * Ten digits of the revision and the moment of the build, such as 3f2a9c01de-20260314T101500. Phones take two
 * builds of one revision for the same. So a build that knows of none begins with a word, and goes by its moment.
 */
export function bundleVersion(): string {
  const stamp = new Date().toISOString().slice(0, 19).replace(/[-:]/g, '')
  try {
    const revision = execFileSync('git', ['rev-parse', '--short=10', 'HEAD'], { stdio: 'pipe' })
    return `${String(revision).trim().slice(0, 10)}-${stamp}`
  } catch {
    return `local-${stamp}`
  }
}
