/*
 * Shows the same three words on pictures of different sizes, where their places can be compared by
 * eye, and a long text that has to shrink. The samples are variations of `plain`, drawn by the
 * same components as in the editor but without `select`, so they are no buttons.
 */
import type { Gallery } from '@/gallery/gallery'
import type { CanvasWords } from '../domain/canvas_words'
import { CanvasPlane, PlacedWords } from './canvas_plane'

const plain: CanvasWords = {
  ...{ text: 'Ask me anything 👇', color: '#FFFFFF', background: true, fontSize: 0.065 },
  ...{ x: 0.5, y: 0.35, width: 0.65, rotation: 0 },
}
const long =
  'Сегодня в программе: достопримечательности Санкт-Петербурга, ответы на вопросы зрителей и сюрприз в самом конце эфира!'

/**
 * The texts serve as React keys below, so they must differ. The second lies in the upper right
 * corner, the third at the lower edge.
 */
const all: readonly CanvasWords[] = [
  plain,
  {
    ...plain,
    text: 'my place ✨',
    color: '#D1AA6D',
    background: false,
    x: 1,
    y: 0,
    width: 0.4,
    rotation: 0.3,
  },
  { ...plain, text: long, y: 1, width: 0.9, fontSize: 0.05 },
]

/** The words lie at the same places of all of them. */
const phone = (width: number, height: number) => (
  <div style={{ position: 'relative', width, height, margin: 8, background: 'linear-gradient(#345, #a76)' }}>
    <CanvasPlane>
      {all.map(words => (
        <PlacedWords key={words.text} words={words} />
      ))}
    </CanvasPlane>
  </div>
)

export default {
  'on a phone': phone(360, 740),
  'on a small one': phone(200, 410),
  turned: phone(360, 200),
  'too long, and on its side': (
    <div style={{ position: 'relative', width: 360, height: 640, background: '#345' }}>
      <CanvasPlane>
        <PlacedWords words={{ ...plain, text: long, fontSize: 0.15, width: 0.9, rotation: Math.PI / 2 }} />
      </CanvasPlane>
    </div>
  ),
} satisfies Gallery
