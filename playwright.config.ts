import { defineConfig, devices } from '@playwright/test'

export default defineConfig({
  testDir: 'journeys',
  fullyParallel: true,
  workers: 4,
  // `npm test` names what failed at first: a fault that comes and goes looks just like a busy machine.
  retries: process.env.CI ? 1 : 0,
  timeout: 45_000,
  expect: { timeout: 10_000 },
  // The summary of `npm test` reads the second one.
  reporter: process.env.PLAYWRIGHT_JSON_OUTPUT_NAME ? [['list'], ['json']] : 'list',
  use: {
    ...devices['Pixel 7'],
    viewport: { width: 390, height: 844 },
    launchOptions: {
      executablePath: process.env.CHROMIUM ?? 'chromium',
      args: ['--disable-background-networking', '--disable-component-update', '--disable-sync'],
    },
    locale: 'en-US',
    // Recording slows everything down: ask for it with --trace on.
    trace: 'off',
  },
})
