/*
 * Defines the address of the report sheet; the reported thing travels in the query.
 */
import { defineLocation } from '@/platform/navigation/location'

export const reportLocation = defineLocation('/report')
