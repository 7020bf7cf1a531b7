import { configPart, integers } from '@/core/config/config_part'
import { provider } from '@/platform/container/container'

export const postLimitsProvider = configPart('posts', json =>
  integers(
    json,
    'maxHashtags',
    'hashtagMax',
    'maxMedia',
    'maxTags',
    'maxVideoMs',
    'captionMax',
    'commentMax',
  ),
)

/** For whoever looks for a hashtag: where the rule cannot be read, the service alone decides. */
export const hashtagMaxProvider = provider(
  'hashtagMax',
  ref => ref.watch(postLimitsProvider.ifReadable)?.hashtagMax ?? Number.POSITIVE_INFINITY,
)
