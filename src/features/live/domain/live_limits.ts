/*
 * Reads the limits for live streams from the live part of the configuration, checking the named
 * protocols before any number is taken.
 */
import { configPart, integers, requireText } from '@/core/config/config_part'
import { FormatError, type Json } from '@/core/json'

export const liveLimitsProvider = configPart('live', json => {
  const canvas = json.object('canvas')
  requireText(json, 'summaryProtocol', 'durable-v1')
  requireText(canvas, 'orderProtocol', 'positions-v1')
  return {
    ...integers(json, 'titleMax', 'chatMax', 'bannerMax', 'heartbeatIntervalMs'),
    canvas: integers(canvas, 'maxElements', 'perUser', 'textMax'),
    preview: integers(json.object('preview'), 'intervalMs', 'maxSide', 'maxBytes'),
    giftLevels: readGiftLevels(json),
  }
})

/** The points at which a stream reaches levels 1 to 4; undefined when it has none. */
function readGiftLevels(json: Json): number[] | undefined {
  const levels = json.optional.list('giftLevels', level => integers(level, 'level', 'points'))
  if (!levels) return undefined
  if (levels.length !== 4) throw new FormatError('Expected four live gift levels')
  // Levels must come in order, with points rising from above 0: 10, 20, 30, 40 passes, while 10,
  // 10, 30, 40 fails at the second.
  const isRising = levels.every(
    ({ level, points }, i) => level === i + 1 && points > (levels[i - 1]?.points ?? 0),
  )
  if (!isRising) throw new FormatError('Invalid live gift level')
  // Index 0 holds the points for level 1.
  return levels.map(({ points }) => points)
}
