import { configPart, integers } from '@/core/config/config_part'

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
