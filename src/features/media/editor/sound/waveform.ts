import type { AudioEdit } from '../../domain/edit/audio_edit'

/** How loud an excerpt is along its way. */
export interface AudioWaveform extends Pick<AudioEdit, 'source' | 'start' | 'end'> {
  /** From 0 to 1, at most 2048 of them. */
  readonly peaks: readonly number[]
}

const mostPeaks = 2048

export const isOf = (waveform: AudioWaveform, { source, start, end }: AudioEdit) =>
  waveform.source === source && waveform.start === start && waveform.end === end

/** The loudest moment of each part, on whichever side it is. */
export function waveformOf({ source, start, end }: AudioEdit, sound: AudioBuffer): AudioWaveform {
  const channels = Array.from({ length: sound.numberOfChannels }, (_, i) => sound.getChannelData(i))
  const size = Math.max(1, Math.ceil(sound.length / mostPeaks))
  const peaks: number[] = []
  for (let from = 0; from < sound.length; from += size) {
    let peak = 0
    for (const channel of channels)
      for (let i = from; i < Math.min(sound.length, from + size); i++)
        peak = Math.max(peak, Math.abs(channel[i]!))
    peaks.push(Math.min(1, peak))
  }
  return { source, start, end, peaks }
}

/** The height of each bar, from 0 to 1. A waveform of the same sound serves until that of the excerpt is there. */
export function barsOf(audio: AudioEdit, { start, end, peaks }: AudioWaveform, count: number): number[] {
  const bars = Array<number>(count).fill(0)
  for (const [i, peak] of peaks.entries()) {
    const time = start + ((end - start) * i) / Math.max(1, peaks.length - 1)
    if (time < audio.start || time > audio.end) continue
    const bar = Math.round(((time - audio.start) / (audio.end - audio.start)) * (count - 1))
    bars[bar] = Math.max(bars[bar]!, peak)
  }
  return bars
}
