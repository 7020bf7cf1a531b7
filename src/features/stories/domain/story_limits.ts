import { configPart, integers } from '@/core/config/config_part'

export const storyLimitsProvider = configPart('stories', json =>
  integers(json, 'maxTags', 'maxVideoMs', 'captionMax', 'commentMax', 'highlightTitleMax'),
)
