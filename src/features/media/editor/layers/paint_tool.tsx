/*
 * Offers the controls for a brush: colour, stroke width, a switch for filling and a toolbar of
 * shapes, with the eraser as one of them. It holds no state: each control gives `take` a copy of
 * the present brush with one field replaced, and the display follows when that comes back as
 * `brush`.
 */
import { Brush as BrushIcon, Circle, Eraser, type LucideIcon, MoveUpRight, Square } from 'lucide-react'
import { AppSwitchListTile } from '@/app/widgets/rows/switch_row'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { EditorSlider } from '../editor_slider'
import { EditorToolbar } from '../editor_toolbar'
import type { Brush } from './brush'
import { ColourRow } from './colour_row'
import styles from './paint_tool.module.css'

const paintTexts = texts({
  en: {
    free: 'Freestyle',
    arrow: 'Arrow',
    rectangle: 'Rectangle',
    circle: 'Circle',
    eraser: 'Eraser',
    width: 'Stroke Width',
    fill: 'Fill',
  },
  ru: {
    free: 'Кисть',
    arrow: 'Стрелка',
    rectangle: 'Прямоугольник',
    circle: 'Круг',
    eraser: 'Ластик',
    width: 'Толщина',
    fill: 'Заливка',
  },
})

/**
 * The toolbar shows them in this order. Each `shape` is also the key of its label in `paintTexts`,
 * so a new one needs a text there in each language.
 */
const shapes: readonly { shape: Brush['shape']; icon: LucideIcon }[] = [
  { shape: 'free', icon: BrushIcon },
  { shape: 'arrow', icon: MoveUpRight },
  { shape: 'rectangle', icon: Square },
  { shape: 'circle', icon: Circle },
  { shape: 'eraser', icon: Eraser },
]

interface PaintToolProps {
  brush: Brush
  /**
   * Gets a whole brush, not just the changed field, so it can replace the old one as it is.
   */
  take: (brush: Brush) => void
}

export function PaintTool({ brush, take }: PaintToolProps) {
  const t = useTexts(paintTexts)
  // `isFilled` outlives its switch, which is shown for two shapes only: after a filled rectangle
  // and then an arrow, a circle starts out filled.
  const { shape, colour, width, isFilled } = brush
  return (
    <>
      {/* The picture stays where it is. */}
      <div hidden={shape === 'eraser'} className={styles.colours}>
        <ColourRow colour={colour} choose={each => take({ ...brush, colour: each })} />
      </div>
      <div className={styles.width}>
        <EditorSlider
          label={t.width}
          min={2}
          max={40}
          value={width}
          text={`${width}`}
          change={each => take({ ...brush, width: each })}
        />
        {(shape === 'rectangle' || shape === 'circle') && (
          <AppSwitchListTile
            title={t.fill}
            value={isFilled}
            onChanged={each => take({ ...brush, isFilled: each })}
          />
        )}
      </div>
      <EditorToolbar
        items={shapes.map(each => ({
          icon: each.icon,
          label: t[each.shape],
          // Colour and width are carried over, so going to the eraser and back brings the same
          // stroke again.
          press: () => take({ ...brush, shape: each.shape }),
          isChosen: each.shape === shape,
        }))}
      />
    </>
  )
}
