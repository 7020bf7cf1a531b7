/*
 * Feeds a whole server configuration through the parts that read it, one changed section at a
 * time. The base configuration is valid, so whatever a row of the tables below brings about comes
 * from the row's own change. The first table lists changes that must still be readable, the second
 * those that must be turned down, with a piece of the message expected. Reading stops at the first
 * part that throws, and since the other sections stay intact, that part is one that reads the
 * changed section.
 */
import { expect, test } from 'vitest'
import { Json, type JsonObject } from '@/core/json'
import { serverConfigParts } from './server_config_parts'

/**
 * What phones have kept since the first release. Nothing is ever added: a new limit must do without, by a default, or
 * the update that brings it locks out whoever has no network.
 */
const config = {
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
  links: { profileBase: 'https://tavo.test/u', liveBase: 'https://tavo.test/l/' },
  calls: { ringTimeoutMs: 45_000, heartbeatIntervalMs: 10_000 },
  chat: { messageMax: 4000, unreadCap: 100, typingEveryMs: 3000, typingShownMs: 5000 },
  live: {
    titleMax: 80,
    chatMax: 200,
    bannerMax: 80,
    heartbeatIntervalMs: 10_000,
    summaryProtocol: 'durable-v1',
    giftLevels: levels(500, 3000, 10_000, 30_000),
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
    testFlight: { version: '0.7.333', build: 333, url: 'https://tavo.test/t' },
  },
  subscriptions: {
    mode: 'test',
    plans: [plan(1, 29_900), plan(12, 299_000)],
    checkoutValidityMs: 900_000,
    checkoutProtocol: 'checkout-v1',
    entitlementProtocol: 'remaining-v1',
    notificationProtocol: 'inbox-v3',
  },
}

/**
 * Numbers the points from 1 in the order given: levels(500, 3000) gives level 1 with 500 and level
 * 2 with 3000. The numbers are set before a caller reverses the list, so a reversed list begins
 * with level 4.
 */
function levels(...points: number[]) {
  return points.map((points, i) => ({ level: i + 1, points }))
}

/**
 * The price is in minor units of the currency: 29_900 stands for 299 roubles.
 */
function plan(months: number, priceMinor: number, currency = 'RUB') {
  return { months, priceMinor, currency }
}

/** Reads all parts of the configuration, with some members of one section replaced. */
function readAll(section: keyof typeof config, changes: JsonObject) {
  // The replacement is shallow. A changed canvas takes the place of the whole canvas, so its
  // limits are gone as well, while the rest of the live section stays. A member set to undefined
  // overrides the one from the base, which is how the rows below leave something out.
  const changed = Json.of({ ...config, [section]: { ...config[section], ...changes } })
  return serverConfigParts.map(({ key, read }) => read(changed.object(key)))
}

// The length counts parts, not sections: the configuration has seventeen sections for eighteen
// parts, so a section can serve more than one. An empty change reads the base as it stands, and a
// null for the gift levels must not keep the app from starting.
test.each<[keyof typeof config, JsonObject]>([
  ['auth', {}],
  ['live', { giftLevels: null }],
  ['links', { profileBase: 'https://tavo.test:8443/people/of/tavo/' }],
  ['subscriptions', { mode: 'disabled' }],
])('%s may hold %j', (section, changes) => expect(readAll(section, changes)).toHaveLength(18))

// The problem need only occur within the message thrown, so some rows give no more than its end.
// The rows for gift levels go by one rule at a time: three levels are too few, 10 after 10 does
// not rise, 0 is no threshold, and a reversed list is out of order.
test.each<[keyof typeof config, JsonObject, string]>([
  ['auth', { codeLength: 6.5 }, 'auth.codeLength: expected integer'],
  ['profile', { cityMax: undefined }, 'profile.cityMax: expected integer'],
  ['profile', { usernamePattern: '[' }, 'Invalid regular expression'],
  ['invites', { linkBase: 'tavo' }, 'invites.linkBase: expected address'],
  ['links', { profileBase: 'http://tavo.test/u' }, 'Invalid public link base'],
  ['links', { profileBase: 'https://anna@tavo.test/u' }, 'Invalid public link base'],
  ['links', { liveBase: 'https://tavo.test/l?' }, 'Invalid public link base'],
  ['links', { liveBase: 'https://tavo.test/l#a' }, 'Invalid public link base'],
  ['live', { summaryProtocol: 'durable-v2' }, 'live.summaryProtocol: expected durable-v1'],
  ['live', { canvas: { orderProtocol: 'v1' } }, 'live.canvas.orderProtocol: expected positions-v1'],
  ['live', { giftLevels: levels(10, 20, 30) }, 'Expected four live gift levels'],
  ['live', { giftLevels: levels(10, 10, 20, 30) }, 'Invalid live gift level'],
  ['live', { giftLevels: levels(0, 10, 20, 30) }, 'Invalid live gift level'],
  ['live', { giftLevels: levels(1, 2, 3, 4).reverse() }, 'Invalid live gift level'],
  ['notifications', { maxPauseMinutes: 0 }, 'The longest pause must be some time'],
  ['notifications', { messageActivityProtocol: 'inbox-v3' }, 'expected inbox-v1'],
  ['updates', { testFlight: undefined }, 'updates.testFlight: expected object'],
  ['subscriptions', { mode: 'live' }, 'subscriptions.mode: expected test or disabled'],
  ['subscriptions', { plans: [] }, 'Unsupported subscription commerce contract'],
  ['subscriptions', { plans: [plan(1, 1), plan(1, 2)] }, 'Unsupported subscription commerce contract'],
  ['subscriptions', { plans: [plan(6, 1)] }, 'Invalid subscription plan'],
  ['subscriptions', { plans: [plan(1, 1, 'EUR')] }, 'plans[0].currency: expected RUB'],
])('%s may not hold %j', (section, changes, problem) =>
  expect(() => readAll(section, changes)).toThrow(problem),
)
