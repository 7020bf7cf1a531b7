/*
 * Shows layout widgets on both sides of their limits: a label with room and one that has to
 * shrink, a form shorter than its box and one that scrolls.
 */
import type { Gallery } from '@/gallery/gallery'
import { Button } from '../button/button'
import { FramedSection } from './framed_section'
import { LongText } from './long_text'
import { OneLineLabel } from './one_line_label'
import { ScrollFill } from './scroll_fill'

/**
 * The fixed height gives the column something to fill: 2 lines leave room, so the auto margin
 * pushes the button down, while 20 outgrow it and scroll.
 */
const form = (lines: number) => (
  <div style={{ height: 300 }}>
    <ScrollFill>
      {Array.from({ length: lines }, (_, i) => `Line ${i + 1}`).map(line => (
        <p key={line}>{line}</p>
      ))}
      <div style={{ marginTop: 'auto', paddingTop: 16 }}>
        <Button>Next</Button>
      </div>
    </ScrollFill>
  </div>
)

/**
 * For the long text, `mostLines` counts 2 + 1 + 1 + 1 = 5, more than the default 2 lines, so it
 * gets measured.
 */
export default {
  'framed section': (
    <FramedSection title="Coins">
      <p>You have 120 coins</p>
      <Button kind="outlined">Buy coins</Button>
    </FramedSection>
  ),
  'label that fits': <OneLineLabel text="Tavo+" />,
  'label that shrinks': <OneLineLabel text="Сообщения от всех людей, на которых вы подписаны" />,
  'long text': <LongText words={'One line, then\n\n\nmuch room'} />,
  'short form': form(2),
  'long form': form(20),
} satisfies Gallery
