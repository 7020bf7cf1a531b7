/*
 * Draws a button for each GIF in `chatGifs` and hands the pressed one to `choose`, leaving it to
 * the caller to close anything.
 */
import { type ChatGif, chatGifs } from '../../domain/chat_gif'
import { ChatGifImage } from '../message/chat_gif_image'
import styles from './gif_grid.module.css'

export function GifGrid({ choose }: { choose: (gif: ChatGif) => void }) {
  return (
    <div className={styles.grid}>
      {Object.values(chatGifs).map(gif => (
        <button key={gif} type="button" onClick={() => choose(gif)}>
          <ChatGifImage gif={gif} />
        </button>
      ))}
    </div>
  )
}
