import { availableParallelism } from 'node:os'
import { defineConfig, devices } from '@playwright/test'

export default defineConfig({
  testDir: 'journeys',
  fullyParallel: true,
  globalSetup: './journeys/pages/builds.ts',
  // More would only take turns.
  workers: Math.max(1, Math.floor(availableParallelism() * 0.75)),
  // `npm test` tries once more what has failed, when nothing else keeps the machine busy, and names it.
  retryStrategy: 'isolated',
  // Long, for a busy machine: they only end what hangs.
  timeout: 180_000,
  expect: { timeout: 30_000, toPass: { timeout: 60_000, intervals: [50, 100, 200] } },
  // The summary of `npm test` reads the second one.
  reporter: process.env.PLAYWRIGHT_JSON_OUTPUT_NAME ? [['list'], ['json']] : 'list',
  use: {
    actionTimeout: 60_000,
    ...devices['Pixel 7'],
    viewport: { width: 390, height: 844 },
    launchOptions: {
      executablePath: process.env.CHROMIUM ?? 'chromium',
      args: ['--disable-background-networking', '--disable-component-update', '--disable-sync'],
    },
    locale: 'en-US',
    // It comes three seconds after the app: a slow machine would try another app than a fast one. What is about it asks
    // for it.
    serviceWorkers: 'block',
    // What is about motion asks for it.
    contextOptions: { reducedMotion: 'reduce' },
    // Recording slows everything down: ask for it with --trace on.
    trace: 'off',
  },
})
