import { path } from '@/core/network/api_path'
import { accountList, keptResource } from '@/core/paging/account_list'
import { controllerProvider } from '@/platform/container/container'
import { readStoryTrayItem } from '../domain/story'

/** Who has stories: the member as well. */
export const storyTrayProvider = controllerProvider('storyTray', ref =>
  accountList(ref, {
    ...keptResource(ref, path`/stories`, readStoryTrayItem, 'stories-tray'),
    keyOf: item => item.author.id,
  }),
)
