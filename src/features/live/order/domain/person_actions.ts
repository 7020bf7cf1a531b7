/** What one can do about a person in a stream, in the order in which it is offered. */
export type PersonAction =
  | 'mention'
  | 'profile'
  | 'invite'
  | 'uninvite'
  | 'takeOff'
  | 'voice'
  | 'unvoice'
  | 'appoint'
  | 'dismiss'
  | 'letBack'
  | 'closeStreams'
  | 'warn'
  | 'mute'
  | 'unmute'
  | 'ban'
  | 'deleteLine'
  | 'reportLine'

/** What is known of somebody; undefined where it is not. */
export interface PersonFacts {
  readonly isMe: boolean
  /** The member who looks hosts the stream. */
  readonly isHost: boolean
  /** The person hosts the stream. */
  readonly areHost: boolean
  /** The member who looks keeps order in the stream. */
  readonly isKeeper: boolean
  readonly isModerator?: boolean | undefined
  readonly isMuted?: boolean | undefined
  /** How far their ban reaches. */
  readonly ban?: 'stream' | 'host' | 'none' | undefined
  /** How they stand to the stage, as far as its host knows. */
  readonly standing?: 'none' | 'invited' | 'onAir' | undefined
  /** Their lines are read out to the member who looks, and is on stage. */
  readonly isVoiced?: boolean | undefined
  /** The member who looks may write in the chat. */
  readonly mayWrite: boolean
}

/** `hasLine`: the person was chosen at a line of theirs. */
export function actionsOn(
  { isMe, isHost, areHost, isKeeper, isModerator, isMuted, ban, standing, isVoiced, mayWrite }: PersonFacts,
  hasLine: boolean,
): readonly PersonAction[] {
  const mayRestrict = isKeeper && !isMe && !areHost && isModerator === false
  const isFree = mayRestrict && ban === 'none'
  const offered: [isOffered: boolean, action: PersonAction][] = [
    [hasLine && !isMe && mayWrite, 'mention'],
    [true, 'profile'],
    [isHost && !isMe && standing === 'none', 'invite'],
    [isHost && !isMe && standing === 'invited', 'uninvite'],
    [isHost && !isMe && standing === 'onAir', 'takeOff'],
    [!isMe && isVoiced === false, 'voice'],
    [!isMe && isVoiced === true, 'unvoice'],
    [isHost && !isMe && isModerator === false, 'appoint'],
    [isHost && !isMe && isModerator === true, 'dismiss'],
    [mayRestrict && (ban === 'stream' || (ban === 'host' && isHost)), 'letBack'],
    [mayRestrict && isHost && ban === 'stream', 'closeStreams'],
    [isFree, 'warn'],
    [isFree && isMuted === false, 'mute'],
    [isFree && isMuted === true, 'unmute'],
    [isFree && isHost, 'closeStreams'],
    [isFree && !isHost, 'ban'],
    [hasLine && isKeeper, 'deleteLine'],
    [hasLine && !isMe, 'reportLine'],
  ]
  return offered.flatMap(([isOffered, action]) => (isOffered ? action : []))
}
