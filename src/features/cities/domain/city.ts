/*
 * Describes a city and reads one from JSON; the region is the only field that may be missing.
 */
import { type Json, present } from '@/core/json'

export interface City {
  readonly id: number
  readonly name: string
  readonly country: string
  readonly region?: string
}

export const readCity = (json: Json): City =>
  present({
    id: json.integer('id'),
    name: json.text('name'),
    country: json.text('country'),
    region: json.optional.text('region'),
  })
