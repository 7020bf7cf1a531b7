/*
 * Shows every profile background in a grid of two columns, each with its name in the current
 * language.
 */
import { useTexts } from '@/core/l10n/react'
import { profileBackgroundNames, profileBackgrounds } from '@/features/people/domain/profile_background'
import type { Gallery } from '@/gallery/gallery'
import { ProfileBackdrop } from './profile_backdrop'

/**
 * Goes through the domain's own list, so a background added there appears here too. The name is
 * positioned as well, to be painted over the backdrop.
 */
function All() {
  const names = useTexts(profileBackgroundNames)
  return (
    <div style={{ display: 'grid', gridTemplateColumns: '1fr 1fr' }}>
      {profileBackgrounds.map(background => (
        <div key={background} style={{ position: 'relative', height: 150 }}>
          <ProfileBackdrop background={background} />
          <p style={{ position: 'relative', padding: 8 }}>{names[background]}</p>
        </div>
      ))}
    </div>
  )
}

export default { all: <All /> } satisfies Gallery
