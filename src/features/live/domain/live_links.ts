/*
 * Builds stream links on the liveBase address from the configuration.
 */
import { configPart } from '@/core/config/config_part'
import { ResourceLinks } from '@/core/links/resource_links'

export const liveLinksProvider = configPart('links', json => new ResourceLinks(json.url('liveBase')))
