/*
 * Adjusts one property of the picture at a time: the toolbar picks which one, and the slider above
 * it sets the value. The tuning belongs to the caller, while the choice of slider is kept here.
 * Values are fractions in the tuning and whole numbers from −100 to 100 on the slider.
 */
import {
  Aperture,
  Blend,
  Cloudy,
  Contrast,
  Droplet,
  type LucideIcon,
  Palette,
  Sun,
  ThermometerSun,
} from 'lucide-react'
import { useState } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { type Slider, sliderNames, type Tuning, tuned } from '../../domain/edit/tuning'
import { EditorSlider } from '../editor_slider'
import { EditorToolbar } from '../editor_toolbar'
import styles from './tune_tool.module.css'

const tuneTexts = texts({
  en: {
    brightness: 'Brightness',
    contrast: 'Contrast',
    saturation: 'Saturation',
    exposure: 'Exposure',
    hue: 'Hue',
    temperature: 'Temperature',
    fade: 'Fade',
    tint: 'Tint',
  },
  ru: {
    brightness: 'Яркость',
    contrast: 'Контраст',
    saturation: 'Насыщенность',
    exposure: 'Экспозиция',
    hue: 'Цветовой тон',
    temperature: 'Теплота',
    fade: 'Выцветание',
    tint: 'Оттенок',
  },
})

/**
 * The Record type demands an icon for each slider name, so a new one without an icon doesn't
 * compile.
 */
const icons: Readonly<Record<Slider, LucideIcon>> = {
  brightness: Sun,
  contrast: Contrast,
  saturation: Droplet,
  exposure: Aperture,
  hue: Palette,
  temperature: ThermometerSun,
  fade: Cloudy,
  tint: Blend,
}

interface TuneToolProps {
  tuning: Tuning
  /** What one slider does is one step. */
  tune: (tuning: Tuning, slider: Slider) => void
}

export function TuneTool({ tuning, tune }: TuneToolProps) {
  const t = useTexts(tuneTexts)
  const [slider, setSlider] = useState<Slider>('brightness')
  // A property that was not tuned counts as 0. Rounding removes the noise of fractions: 100 × 0.07
  // is slightly more than 7.
  const value = Math.round(100 * (tuning[slider] ?? 0))
  const set = (next: number) => tune(tuned(tuning, slider, next / 100), slider)
  // Zero has no sign, 25 becomes +25, and a negative number gets a real minus sign instead of a
  // hyphen.
  const signed = value > 0 ? `+${value}` : `${value}`.replace('-', '−')
  return (
    <>
      <div className={styles.slider}>
        <output aria-hidden="true">{signed}</output>
        <EditorSlider
          label={t[slider]}
          min={-100}
          max={100}
          value={value}
          text={signed}
          change={set}
          hasMiddle
        />
      </div>
      <EditorToolbar
        items={sliderNames.map(name => ({
          icon: icons[name],
          label: t[name],
          press: () => setSlider(name),
          isChosen: name === slider,
          isChanged: tuning[name] !== undefined,
        }))}
      />
    </>
  )
}
