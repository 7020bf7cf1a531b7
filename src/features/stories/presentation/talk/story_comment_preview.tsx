/*
 * Hands the loaded comments of one story to CommentPreview, undefined as long as there is no
 * value, and keeps the preview active only while the story plays.
 */
import { CommentPreview } from '@/features/people/presentation/comment_preview'
import { useWatch } from '@/platform/container/react'
import { storyCommentsProvider } from './story_talk'

interface StoryCommentPreviewProps {
  storyId: string
  isPlaying: boolean
}

/** A few of the latest comments, over the story. */
export function StoryCommentPreview({ storyId, isPlaying }: StoryCommentPreviewProps) {
  const { value } = useWatch(storyCommentsProvider(storyId))
  return <CommentPreview comments={value?.items} isActive={isPlaying} color="rgb(0 0 0 / 0.54)" />
}
