/*
 * Keeps the settings in two forms: what the app is told, which the controls may change, and the
 * rules by which the service works, where a section that is no longer an object falls back to its
 * starting values. Both come from the state of one AppConfig: the PUT control writes to it through
 * replace, and the open GET route hands it out as it stands. The rules are put together anew at
 * each read, so a change counts from the next read on.
 */
import type { FastifyInstance } from 'fastify'
import tavo from '../../../package.json' with { type: 'json' }
import { expect, record } from '../../kit/checks'

/**
 * The username limits stand here twice: usernameMin and usernameMax must agree with the {3,30} in
 * usernamePattern.
 */
const initial = {
  auth: { codeLength: 6 },
  profile: {
    displayNameMax: 40,
    usernameMin: 3,
    usernameMax: 30,
    usernamePattern: '^[a-z0-9_.]{3,30}$',
    bioMax: 160,
    cityMax: 80,
    minAge: 16,
    usernameChangeDays: 14,
  },
  invites: { codeLength: 8, linkBase: 'https://tavo.test/i' },
  links: { profileBase: 'https://tavo.test/u', liveBase: 'https://tavo.test/l' },
  calls: { ringTimeoutMs: 45_000, heartbeatIntervalMs: 10_000 },
  chat: { messageMax: 4000, unreadCap: 100, typingEveryMs: 3000, typingShownMs: 5000 },
  live: {
    titleMax: 80,
    chatMax: 200,
    bannerMax: 80,
    heartbeatIntervalMs: 10_000,
    summaryProtocol: 'durable-v1',
    giftLevels: [
      { level: 1, points: 500 },
      { level: 2, points: 3000 },
      { level: 3, points: 10_000 },
      { level: 4, points: 30_000 },
    ],
    canvas: { orderProtocol: 'positions-v1', maxElements: 20, perUser: 5, textMax: 120 },
    preview: { intervalMs: 30_000, maxSide: 640, maxBytes: 200_000 },
  },
  media: { voiceMaxMs: 60_000, waveformSamples: 48 },
  moderation: {
    reportDetailsMax: 500,
    decisionNoteMax: 500,
    sanctionReasonMin: 3,
    sanctionReasonMax: 300,
    maxTemporaryDays: 30,
    maxSanctionDays: 365,
    strikeWindowDays: 90,
    escalationStrikes: 3,
  },
  notifications: { unreadCap: 100, maxPauseMinutes: 1440, messageActivityProtocol: 'inbox-v1' },
  people: { searchMin: 2 },
  cities: { searchMin: 2, searchMax: 60 },
  posts: {
    maxHashtags: 10,
    hashtagMax: 30,
    maxMedia: 10,
    maxTags: 20,
    maxVideoMs: 60_000,
    captionMax: 2000,
    commentMax: 500,
  },
  feed: { signalsBatchMax: 50, signalsFlushEveryMs: 5000, dwellMinMs: 500, dwellMaxMs: 600_000 },
  stories: { maxTags: 10, maxVideoMs: 60_000, captionMax: 200, commentMax: 300, highlightTitleMax: 30 },
  updates: {
    androidManifestUrl: 'https://tavo.test/android.json',
    minVersion: '0.7.0',
    testFlight: { version: tavo.version, build: tavo.build, url: 'https://tavo.test/t' },
  },
  subscriptions: {
    mode: 'test',
    plans: [
      { months: 1, priceMinor: 29_900, currency: 'RUB' },
      { months: 12, priceMinor: 299_000, currency: 'RUB' },
    ],
    checkoutValidityMs: 900_000,
    checkoutProtocol: 'checkout-v1',
    entitlementProtocol: 'remaining-v1',
    notificationProtocol: 'inbox-v3',
  },
}

export type Settings = typeof initial

/**
 * The check for null is needed because typeof null is 'object' too.
 */
const isSection = (value: unknown) => typeof value === 'object' && value !== null

/** The rules that the app is told, and by which the service itself judges. */
export class AppConfig {
  /** Controls may spoil what the app is told; the service itself goes on with sound values. */
  #told: Record<string, unknown> = structuredClone(initial)

  get told() {
    return this.#told
  }

  /**
   * Goes through the sections of initial, so a section that only the controls have added is told
   * to the app but does not appear here. After replace({ calls: null }) the app is told null,
   * while rules.calls still has 45_000 and 10_000.
   */
  get rules(): Settings {
    const sound = Object.entries(initial).map(([key, section]) => {
      const told = this.#told[key]
      return [key, typeof told === 'object' && told !== null ? { ...section, ...told } : section]
    })
    // Object.fromEntries loses the type of each section; the keys are exactly those of initial.
    return Object.fromEntries(sound) as Settings
  }

  /** Replaces sections. Of one that is given as an object, only the fields named in it change. */
  replace(sections: Record<string, unknown>) {
    for (const [key, section] of Object.entries(sections)) {
      const told = this.#told[key]
      // The merge is one level deep: { live: { preview: { maxSide: 320 } } } keeps live.titleMax
      // but drops the other fields of preview. A section that was spoiled before has nothing to
      // merge with, so the new value takes its place whole.
      this.#told[key] = isSection(told) && isSection(section) ? { ...told, ...section } : section
    }
  }
}

export function appConfigRoutes(v1: FastifyInstance, config: AppConfig) {
  v1.get('/app-config', { config: { open: true } }, async () => config.told)
}

export function appConfigControls(control: FastifyInstance, config: AppConfig) {
  control.put('/config', async request => {
    // The body is checked before replace runs. Sections that it does not name stay as they are.
    config.replace(expect(record, request.body))
    return config.told
  })
}
