import type { HttpAnswer } from '@/platform/http/http'
import { isJsonObject, type JsonObject } from '../json'

/** Undefined for what is no JSON, such as the login page of a hotel's network. */
export function answerBody(answer: HttpAnswer): unknown {
  try {
    return JSON.parse(answer.text)
  } catch {
    return undefined
  }
}

/** What the service says about a refusal. */
export function refusalBody(answer: HttpAnswer): JsonObject {
  const body = answerBody(answer)
  return isJsonObject(body) ? body : {}
}
