import { defineConfig } from '@playwright/test'
import journeys from '../playwright.config.ts'

/** Speed is measured alone, one thing after the other; every figure stands in one table. */
export default defineConfig({
  ...journeys,
  testDir: 'bench',
  testMatch: '*.bench.ts',
  projects: journeys.projects?.filter(({ name }) => name === 'chromium'),
  workers: 1,
  timeout: 300_000,
  reporter: './bench/table.ts',
  use: { ...journeys.use, trace: 'off' },
})
