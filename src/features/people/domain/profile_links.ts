/*
 * Builds links to profiles on the configured address `profileBase`.
 */
import { configPart } from '@/core/config/config_part'
import { ResourceLinks } from '@/core/links/resource_links'

export const profileLinksProvider = configPart('links', json => new ResourceLinks(json.url('profileBase')))
