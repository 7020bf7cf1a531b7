/*
 * Watches the story's comment list and hands its loaded items to the preview, which is active only
 * while the story plays. Before the first value, the comments are undefined.
 */
import { CommentPreview } from '@/features/people/presentation/comment_preview'
import { useWatch } from '@/platform/container/react'
import { storyCommentsProvider } from './story_talk'

interface StoryRemarksProps {
  storyId: string
  isPlaying: boolean
}

/** A few of the latest comments, over the story. */
export function StoryRemarks({ storyId, isPlaying }: StoryRemarksProps) {
  const { value } = useWatch(storyCommentsProvider(storyId))
  return <CommentPreview comments={value?.items} isActive={isPlaying} color="rgb(0 0 0 / 0.54)" />
}
