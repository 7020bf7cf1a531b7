import type { Step } from '@/platform/http/http'
import { tellNews } from '../../realtime/news_in_order'

/** Answers and events reach the app in the order in which they have come. */
export const afterNews: Step = (request, next) => next(request).finally(tellNews)
