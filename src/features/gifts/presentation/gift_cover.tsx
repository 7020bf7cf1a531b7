import type { ComponentProps } from 'react'
import { NetworkImage } from '@/app/widgets/image/network_image'
import type { GiftDefinition } from '../domain/gift'

interface GiftCoverProps extends Pick<ComponentProps<typeof NetworkImage>, 'onShown' | 'onFailed'> {
  gift: GiftDefinition
  size: number
}

/** What a gift looks like at rest. Its name stands elsewhere. */
export const GiftCover = ({ gift, size, ...heard }: GiftCoverProps) => (
  <NetworkImage
    picture={gift.cover}
    alt=""
    width={size}
    height={size}
    style={{ objectFit: 'contain' }}
    {...heard}
  />
)
