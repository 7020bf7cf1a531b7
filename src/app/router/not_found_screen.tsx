/*
 * Tells that a page doesn't exist, in the chosen language, and offers a button that leads home.
 */
import { Button } from '@/app/widgets/button/button'
import { MessageView } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { homeLocation } from '@/features/home/home_locations'
import { usePage } from '@/platform/navigation/use_page'

const notFoundTexts = texts({
  en: { notFound: 'There is no such page', home: 'Home' },
  ru: { notFound: 'Такой страницы нет', home: 'Главная' },
})

export function NotFoundScreen() {
  const t = useTexts(notFoundTexts)
  const { nav } = usePage()
  // The bar has no title, as the message says it all. The button asks the home feature for its
  // location, so no path is repeated here.
  return (
    <>
      <TopBar />
      <MessageView
        text={t.notFound}
        button={
          <Button kind="outlined" compact onClick={() => nav.go(homeLocation())}>
            {t.home}
          </Button>
        }
      />
    </>
  )
}
