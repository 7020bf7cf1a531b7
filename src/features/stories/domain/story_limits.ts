import { configPart, integers } from '@/core/config/config_part'

export const storyLimitsProvider = configPart('stories', json =>
  integers(json, 'maxTags', 'maxVideoMs', 'captionMax', 'commentMax', 'highlightTitleMax'),
)

/** An answer to a story lands in the chat: it may be as long as what is written there, whose limits tell that. */
export const storyAnswerLimitsProvider = configPart('chat', json => integers(json, 'messageMax'))
