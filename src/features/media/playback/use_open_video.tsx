/*
 * Hands out a function that opens `VideoPage` through the calling page's `nav`; callers get
 * nothing back to wait for.
 */
import { usePage } from '@/platform/navigation/use_page'
import type { VideoAttachment } from '../domain/visual_media'
import { VideoPage } from './video_page'

/** Opens a video over the whole screen. */
export function useOpenVideo() {
  const { nav } = usePage()
  return (video: VideoAttachment, onCompleted?: () => void) =>
    void nav.open('fullscreen', () => <VideoPage video={video} onCompleted={onCompleted} />)
}
