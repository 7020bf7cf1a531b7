/*
 * Shows the placeholders, failures and messages that stand in for a screen's content, each built
 * from fixed sample data.
 */
import { LinkHorizontalOff } from 'lucide-react'
import { LocalStorageUnavailable } from '@/core/errors/user_facing_error'
import { ApiException } from '@/core/network/api_exception'
import type { Gallery } from '@/gallery/gallery'
import { Button } from '../button/button'
import { SkeletonGrid, SkeletonRows } from '../skeleton/skeleton'
import { EmptyHint, ErrorRetry, MessageView } from './states'

/**
 * The retry button appears only where `onRetry` is passed. `notFoundText` replaces the error's
 * message only if `isMissing` accepts the error. Four skeleton rows alternate their first line
 * between 55% and 70%, and nine cells in three columns make three lines.
 */
export default {
  'no answer': <ErrorRetry error={new ApiException({})} onRetry={() => {}} />,
  'refused for good': (
    <ErrorRetry error={new ApiException({ statusCode: 404 })} notFoundText="No such post" />
  ),
  'storage full': <ErrorRetry error={new LocalStorageUnavailable()} onRetry={() => {}} />,
  'a mistake of ours': <ErrorRetry error={new Error('x is undefined')} />,
  empty: <EmptyHint text="Nobody here yet" />,
  message: (
    <MessageView
      icon={LinkHorizontalOff}
      text="This invitation has expired"
      button={<Button kind="outlined">Use another invitation</Button>}
    />
  ),
  'rows on their way': <SkeletonRows count={4} />,
  'grid on its way': <SkeletonGrid columns={3} count={9} />,
} satisfies Gallery
