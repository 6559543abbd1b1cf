import { expect, test, vi } from 'vitest'
import { bundleVersion } from './bundle-version.ts'

test('a build without git begins with no revision, or phones would take the next one for the same', () => {
  vi.stubEnv('GIT_DIR', '/nowhere')
  expect(bundleVersion()).toMatch(/^local-\d{8}T\d{6}$/)
  vi.unstubAllEnvs()
})
