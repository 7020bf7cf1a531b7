/*
 * Holds the paths of the pages about posts, reels and comments, for routes and links to share. A
 * part with a colon is filled in by the caller, as in `postCommentsLocation(postId)`.
 */
import { defineLocation } from '@/platform/navigation/location'

export const reelsLocation = defineLocation('/reels')
export const hashtagLocation = defineLocation('/hashtags/:tag')
export const savedPostsLocation = defineLocation('/me/saved')
export const newPostLocation = defineLocation('/posts/new')
export const postLocation = defineLocation('/posts/:id')
export const editPostLocation = defineLocation('/posts/:id/edit')
export const postCommentsLocation = defineLocation('/posts/:id/comments')
export const postLikesLocation = defineLocation('/posts/:id/likes')
export const sharePostLocation = defineLocation('/posts/:id/share')
export const commentLikesLocation = defineLocation('/comments/:id/likes')
/**
 * Carries two ids, the member's and the post's, so both must be given.
 */
export const memberPostsLocation = defineLocation('/users/:userId/posts/:postId')

export const reelLocation = defineLocation('/reels/:postId')
