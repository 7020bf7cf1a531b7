/*
 * Ties the locations of posts to their screens, with the title and the manner in which each one
 * opens. Screens are given as functions that import them, so their modules load when asked for and
 * not together with this list. The reels screen serves both a tab and a fullscreen page, and one
 * sheet shows the likes of posts and of comments.
 */
import { screen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import {
  commentLikesLocation,
  editPostLocation,
  hashtagLocation,
  memberPostsLocation,
  newPostLocation,
  postCommentsLocation,
  postLikesLocation,
  postLocation,
  reelLocation,
  reelsLocation,
  savedPostsLocation,
} from './posts_locations'

export const reelsTab = screen(reelsLocation, () => import('./presentation/reels/reels_screen'), {
  isNext: true,
})

/**
 * Shared by the two sheets of likes below, which differ in `more.kind`: the `:id` in their paths
 * is a post's in one and a comment's in the other, so the latter names no post to lie over.
 */
const likes = { en: 'Likes', ru: 'Отметки «Нравится»' }

export const postsRoutes: readonly Route[] = [
  screen(reelLocation, () => import('./presentation/reels/reels_screen'), {
    kind: 'fullscreen',
    swipesAway: true,
  }),
  screen(hashtagLocation, () => import('./presentation/hashtag_screen')),
  screen(savedPostsLocation, () => import('./presentation/saved_posts_screen'), {
    title: { en: 'Saved', ru: 'Сохранённое' },
  }),
  screen(newPostLocation, () => import('./presentation/post_composer_screen'), {
    kind: 'fullscreen',
    title: { en: 'New post', ru: 'Новый пост' },
  }),
  screen(postLocation, () => import('./presentation/post_screen'), {
    title: { en: 'Post', ru: 'Публикация' },
    swipesAway: true,
  }),
  screen(editPostLocation, () => import('./presentation/edit_post_screen'), {
    kind: 'fullscreen',
    title: { en: 'Edit post', ru: 'Изменить публикацию' },
  }),
  screen(postCommentsLocation, () => import('./presentation/comments/comments_sheet'), {
    kind: 'sheet',
    title: { en: 'Comments', ru: 'Комментарии' },
    over: postLocation,
  }),
  screen(postLikesLocation, () => import('./presentation/likers_sheet'), {
    kind: 'sheet',
    title: likes,
    over: postLocation,
    more: { kind: 'post' },
  }),
  screen(commentLikesLocation, () => import('./presentation/likers_sheet'), {
    kind: 'sheet',
    title: likes,
    more: { kind: 'comment' },
  }),
  screen(memberPostsLocation, () => import('./presentation/member_posts_screen')),
]
