import { countedTexts } from '@/core/l10n/counted_texts'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'

const viewsTexts = texts({
  en: { views: (n: string) => `${n} views` },
  ru: { views: n => `${n} просмотров` },
})

/** From a thousand on, the number is rounded: its tooltip and screen readers tell the exact one. */
export function PostViews({ count, className }: { count: number; className: string | undefined }) {
  const t = useTexts(viewsTexts)
  const l10n = useLocalizations()
  const exact = useTexts(countedTexts).views(count)
  if (count < 1000) return <p className={className}>{exact}</p>
  return (
    <p className={className} title={exact}>
      <span role="img" aria-label={exact}>
        {t.views(l10n.formatCompactCount(count))}
      </span>
    </p>
  )
}
