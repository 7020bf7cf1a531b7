/*
 * Shows the same small picture under no filter and under each named one, as buttons to choose
 * from. The sample is turned into one object address that the thumbnails share, and colours are
 * laid over it. Until it arrives, or if making it fails, the buttons have only their names and can
 * still be pressed.
 */
import { useEffect, useState } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { type FilterName, filterNames } from '../../domain/edit/filters'
import { coloursOf, type Look } from '../../domain/edit/look'
import { Coloured } from './coloured'
import styles from './filter_tool.module.css'

const filterTexts = texts({ en: 'No filter', ru: 'Без фильтра' })

interface FilterToolProps {
  /** Gives a small copy of the picture, on which the filters are shown. */
  sample: () => Promise<Blob>
  /**
   * Its tuning is applied to the thumbnails as well, so each shows the filter together with the
   * current adjustments.
   */
  look: Look
  choose: (filter: FilterName | undefined) => void
}

/** The picture once with each filter. */
export function FilterTool({ sample, look: { filter, tuning }, choose }: FilterToolProps) {
  const none = useTexts(filterTexts)
  const address = useAddress(sample)
  return (
    <div className={styles.filters}>
      {[undefined, ...filterNames].map(name => (
        <button
          key={name ?? ''}
          ref={name === filter ? showAtFirst : undefined}
          type="button"
          aria-pressed={name === filter}
          onClick={() => choose(name)}
        >
          <span>
            {address && (
              <Coloured colours={coloursOf({ filter: name, tuning })}>
                <img src={address} alt="" />
              </Coloured>
            )}
          </span>
          {name ?? none}
        </button>
      ))}
    </div>
  )
}

/**
 * React calls the ref again when another filter is chosen. Remembering the row limits the
 * scrolling to the first time, and weak keys let removed rows go.
 */
const shown = new WeakSet<Element>()

/** Scrolls to the filter that was chosen last time: it may lie far to the right. */
function showAtFirst(button: HTMLButtonElement | null) {
  const row = button?.parentElement
  if (!button || !row || shown.has(row)) return
  shown.add(row)
  // Centres the button: at 500 and 80 wide, in a row of 360, it gives 500 − 140 = 360.
  row.scrollLeft = button.offsetLeft - (row.clientWidth - button.clientWidth) / 2
}

function useAddress(make: () => Promise<Blob>) {
  const [address, setAddress] = useState<string>()
  useEffect(() => {
    let made: string | undefined
    let isOver = false
    make().then(
      blob => {
        // If cleanup came first, no address is made, since nothing would revoke it.
        if (isOver) return
        made = URL.createObjectURL(blob)
        setAddress(made)
      },
      () => {},
    )
    return () => {
      isOver = true
      if (made) URL.revokeObjectURL(made)
    }
  }, [make])
  return address
}
