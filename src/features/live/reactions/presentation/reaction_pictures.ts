import type { LiveReaction } from '../domain/reaction'
import clap from './pictures/clap.svg'
import fire from './pictures/fire.svg'
import heart from './pictures/heart.svg'
import laugh from './pictures/laugh.svg'
import romaFlag from './pictures/roma_flag.svg'
import wow from './pictures/wow.svg'

/** The rest are drawn as emoji. */
export const reactionPictures: Partial<Record<LiveReaction, string>> = {
  heart,
  fire,
  laugh,
  wow,
  clap,
  romaFlag,
}
