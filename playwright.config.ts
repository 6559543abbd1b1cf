import { defineConfig } from '@playwright/test'
import { FAKE_MEDIA, LEAN, QUIET } from './e2e/shared/browser-flags.ts'
import { findChromium, hasWebKit, oldEngine } from './scripts/browsers.mjs'

const OLDEST_ENGINE = {
  name: 'oldest engine',
  testMatch: ['start.e2e.ts', 'old-engine.e2e.ts'],
  // So old a browser may fail by itself.
  timeout: 30_000,
  retries: 2,
  use: {
    launchOptions: {
      executablePath: oldEngine.executable,
      env: { ...process.env, LD_LIBRARY_PATH: oldEngine.libraries },
      // It was built for machines without a sandbox, a graphics card or room for many processes.
      args: [
        ...QUIET,
        ...FAKE_MEDIA,
        '--headless',
        '--single-process',
        '--no-zygote',
        '--disable-gpu',
        // Else it now and then hangs as it starts.
        '--disable-gpu-compositing',
        '--disable-software-rasterizer',
        '--no-sandbox',
      ],
    },
  },
}

export default defineConfig({
  testDir: 'e2e',
  testMatch: '**/*.e2e.ts',
  workers: 4,
  fullyParallel: true,
  retries: 0,
  // A busy machine is no fault of the client.
  timeout: 90_000,
  expect: { timeout: 15_000 },
  forbidOnly: Boolean(process.env.CI),
  reporter: 'list',
  use: {
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    locale: 'fa-IR',
    timezoneId: 'Asia/Tehran',
    // A worker would hide requests from `page.route`; the journeys that are about it allow it.
    serviceWorkers: 'block',
    // A film of every journey makes the whole run a third longer; the snapshots tell enough.
    trace: { mode: 'retain-on-failure', screenshots: false },
  },
  projects: [
    // It waits for long, so it begins first.
    ...(hasWebKit() ? [{ name: 'webkit', testMatch: 'webkit.e2e.ts' }] : []),
    {
      name: 'chromium',
      testIgnore: ['old-engine.e2e.ts', 'webkit.e2e.ts'],
      use: {
        launchOptions: { executablePath: findChromium(), args: [...QUIET, ...LEAN, ...FAKE_MEDIA] },
      },
    },
    ...(oldEngine.runsHere ? [OLDEST_ENGINE] : []),
  ],
})
