/*
 * Publishes stills of the host's video at an interval while the stream is live, the app is in the
 * foreground and a member is signed in. The provider gathers what is needed and starts a loop; a
 * beat takes a still and hands it to publishPreview, which compresses, uploads and then announces
 * it. The beats of one run share an abort signal, so disposing of the provider also stops a
 * publication that is halfway through.
 */
import { stillOf } from '@/app/widgets/room_video/room_video_view'
import { sessionUserIdProvider } from '@/core/auth/session'
import { reporter } from '@/core/errors/reporter'
import { UserFacingError } from '@/core/errors/user_facing_error'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { HeartbeatLoop } from '@/core/livekit/heartbeat_loop'
import { type MediaCompressor, mediaCompressorProvider } from '@/features/media/data/media_compressor'
import { type MediaUploads, mediaUploadsProvider } from '@/features/media/data/media_uploads'
import { provider } from '@/platform/container/container'
import { type LiveRepository, liveRepositoryProvider } from '../../data/live_repository'
import { liveLimitsProvider } from '../../domain/live_limits'
import { type HostingRepository, hostingRepositoryProvider } from '../data/hosting_repository'
import { liveHostProvider } from './live_host'

interface PreviewNeeds {
  readonly compressor: Pick<MediaCompressor, 'preparePreview'>
  readonly uploads: Pick<MediaUploads, 'upload'>
  /**
   * One object stands for two repositories here: `details` comes from one and `setPreview` from
   * the other.
   */
  readonly service: Pick<LiveRepository, 'details'> & Pick<HostingRepository, 'setPreview'>
  readonly limits: { readonly maxSide: number; readonly maxBytes: number }
}

interface PreviewPlace {
  readonly streamId: string
  readonly connectionId: string
  /** Aborts when the stream is not on air any more, or not by this phone. */
  readonly signal: AbortSignal
}

/** Shows a picture of the stream wherever it is listed, until the next one. */
export async function publishPreview(still: ImageBitmap, place: PreviewPlace, needs: PreviewNeeds) {
  const { streamId, connectionId, signal } = place
  const { compressor, uploads, service, limits } = needs
  const preview = await compressor.preparePreview(still, limits.maxSide)
  // Checked before the first request, so an oversized picture costs no traffic. A size equal to
  // the limit passes.
  if (preview.file.content.size > limits.maxBytes) throw new Error('Camera preview exceeds API byte limit')
  // The compressor gets no signal, so an abort during its work is noticed here at the latest. The
  // same check follows the two requests below.
  signal.throwIfAborted()
  // The revision is read before the upload and sent back after it. If it is 7 here, setPreview
  // expects 7, however long the upload took.
  const { stream } = await service.details(streamId)
  signal.throwIfAborted()
  const mediaId = await uploads.upload(preview, { signal })
  signal.throwIfAborted()
  await service.setPreview(streamId, { mediaId, expectedRevision: stream.previewRevision, connectionId })
}

/** Sends pictures of the member's own stream, as long as it is on air and somebody is at the phone. */
export const livePreviewsProvider = provider('livePreviews', ref => {
  // Only this comparison is selected from the host's state; the beat reads the rest from the
  // controller when it runs.
  const isOnAir = ref.watch(liveHostProvider, ({ phase }) => phase === 'live')
  const memberId = ref.watch(sessionUserIdProvider)
  // Leaving here starts no loop and registers nothing to dispose of.
  if (!isOnAir || !ref.watch(appForegroundProvider) || memberId === undefined) return
  const host = ref.watch(liveHostProvider.controller)
  // The interval is for the loop; what remains are the limits that publishPreview checks.
  const { intervalMs, ...limits } = ref.watch(liveLimitsProvider).preview
  const live = ref.watch(liveRepositoryProvider)
  const hosting = ref.watch(hostingRepositoryProvider)
  const needs: PreviewNeeds = {
    compressor: ref.watch(mediaCompressorProvider),
    uploads: ref.watch(mediaUploadsProvider(memberId)),
    service: {
      details: id => live.details(id),
      setPreview: (...how) => hosting.setPreview(...how),
    },
    limits,
  }
  const gone = new AbortController()
  const { signal } = gone
  const loop = new HeartbeatLoop<void>()
  loop.start({
    interval: intervalMs,
    immediately: true,
    async beat() {
      // Read anew on each beat, so that a picture goes out under the connection and stream of that
      // moment.
      const { connectionId } = host
      const { streamId, media } = host.state
      const picture = media?.isRoomConnected && media.videos.host
      // A beat without a usable picture or without both ids ends quietly: it isn't an error, and a
      // later beat looks again.
      if (!picture || 'player' in picture || streamId === undefined || connectionId === undefined) return
      const still = await stillOf(picture)
      if (still) await publishPreview(still, { streamId, connectionId, signal }, needs)
    },
    onResult() {},
    onError(error) {
      // Errors meant for the user are only noted as a message; others, such as the one for the
      // byte limit, are reported as errors.
      if (error instanceof UserFacingError)
        reporter.recordMessage(`Live camera preview not published, will retry: ${error}`)
      else reporter.reportError(error, 'Live camera preview')
    },
  })
  ref.onDispose(() => {
    // Stopping the loop is for the beats to come, the abort for a publication already under way.
    loop.stop()
    gone.abort()
  })
})
