import { useEffect } from 'react'
import { askBeforeLeaving } from './leaving'

/** For what somebody writes or makes on a page, and what no note keeps: nothing ends it without a question but that page. */
export function useUnfinished(isUnfinished: boolean) {
  useEffect(() => (isUnfinished ? askBeforeLeaving() : undefined), [isUnfinished])
}
