/*
 * Lays out sample rows of people for the gallery: connection tiles in each follow state, follow
 * requests, and blocked members, each scene inside a phone of fixed height. The keys of the
 * default export name the scenes, and the four scenes of connections come from one helper that
 * varies whose list it is and what is running. The rows share one `run` that does nothing, so a
 * tap changes no state and busy rows are set by hand through `running`.
 */
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import type { FollowState } from '../domain/relationship'
import { ConnectionTile } from './connection_tile'
import { RequestDecision } from './request_decision'
import { UnblockButton } from './unblock_button'
import type { RelationActions } from './use_relation_actions'
import { UserTile } from './user_tile'

const { mira, ilya, long } = people
const run = () => {}
const relationship = (follow: FollowState, blockedByYou = false) => ({
  follow,
  followsYou: false,
  blockedByYou,
})

/**
 * Gives seven rows: two for each of the three follow states, then one for a member whom the viewer
 * has blocked. At index 1 the `long` sample takes the place of `mira`, so that pair is `ilya` and
 * `long`, both `requested`. The key needs the follow state because `ilya` comes up in each pair.
 */
const connections = (ownList?: 'followers' | 'following', running?: RelationActions['running']) => (
  <Phone height={480}>
    <div>
      {(['none', 'requested', 'following'] as const).flatMap((follow, i) =>
        [ilya, i === 1 ? long : mira].map(user => (
          <ConnectionTile
            key={`${follow} ${user.id}`}
            user={user}
            relationship={relationship(follow)}
            ownList={ownList}
            actions={{ run, running: user === ilya ? running : undefined }}
          />
        )),
      )}
      <ConnectionTile
        user={ilya}
        relationship={relationship('none', true)}
        ownList={ownList}
        actions={{ run }}
      />
    </div>
  </Phone>
)

export default {
  "somebody's followers": connections(),
  'one being followed': connections(undefined, 'follow'),
  "the member's own followers": connections('followers'),
  'whom the member follows': connections('following'),
  requests: (
    <Phone height={210}>
      <div>
        <UserTile user={mira} trailing={<RequestDecision run={run} />} />
        <UserTile user={ilya} trailing={<RequestDecision run={run} running="approveRequest" />} />
        <UserTile user={long} trailing={<RequestDecision run={run} running="declineRequest" />} />
      </div>
    </Phone>
  ),
  blocked: (
    <Phone height={210}>
      <div>
        <UserTile user={mira} trailing={<UnblockButton user={mira} compact run={run} />} />
        <UserTile user={ilya} trailing={<UnblockButton user={ilya} compact run={run} running="unblock" />} />
        <UserTile user={long} trailing={<UnblockButton user={long} compact run={run} />} />
      </div>
    </Phone>
  ),
} satisfies Gallery
