import { type ReactNode, useEffect, useRef, useState } from 'react'
import { ErrorRetry } from '@/app/widgets/states/states'
import { isMissing } from '@/core/network/api_exception'
import { useMember } from '@/features/people/presentation/use_member'
import { useOperations, useScope, useWatch } from '@/platform/container/react'
import { after } from '@/platform/time/timers'
import { postRecordsProvider } from '../data/post_records'
import type { Post } from '../domain/post'
import styles from './post_content.module.css'
import { postLoaderProvider, postProvider } from './post_provider'

interface PostContentProps {
  id: string
  children: (post: Post) => ReactNode
  /** Stands in the post's place while it loads. */
  loading: ReactNode
  /** Stands in the post's place when it is gone. */
  gone?: ReactNode
}

/** A post of a list. If memory has let it go, it comes from the phone or, when the member stops there, the service. */
export function PostContent({ id, children, ...instead }: PostContentProps) {
  const post = useWatch(postProvider(id))
  return post ? <KnownPost post={post}>{children}</KnownPost> : <MissingPost key={id} id={id} {...instead} />
}

function KnownPost({ post, children }: Pick<PostContentProps, 'children'> & { post: Post }) {
  const author = useMember(post.author)
  return children(author === post.author ? post : { ...post, author })
}

/** In milliseconds: for a post that is only scrolled past, the service isn't asked. */
const rest = 300

function MissingPost({ id, loading, gone }: Omit<PostContentProps, 'children'>) {
  const scope = useScope()
  const place = useRef<HTMLDivElement>(null)
  const [isWanted, setIsWanted] = useState(false)
  useEffect(() => {
    void scope.read(postRecordsProvider).restore([id])
    let cancel = () => {}
    const observer = new IntersectionObserver(looks => {
      cancel()
      if (looks.at(-1)!.isIntersecting) cancel = after(rest, () => setIsWanted(true))
    })
    observer.observe(place.current!)
    return () => {
      observer.disconnect()
      cancel()
    }
  }, [scope, id])
  return (
    <div ref={place} className={styles.missing}>
      {isWanted ? <WantedPost id={id} loading={loading} gone={gone} /> : loading}
    </div>
  )
}

function WantedPost({ id, loading, gone = null }: Omit<PostContentProps, 'children'>) {
  const loader = useOperations(postLoaderProvider(id))
  const { error, busy } = useWatch(postLoaderProvider(id))
  if (error === undefined) return busy ? loading : gone
  if (isMissing(error)) return gone
  return <ErrorRetry error={error} onRetry={() => loader.refreshQuietly()} />
}
