/*
 * Holds two small screens: a bare top bar with a title, and a message that there is no such page,
 * with a button to the root path.
 */
import { Button } from '@/app/widgets/button/button'
import { MessageView } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import { type Texts, texts } from '@/core/l10n/texts'
import { usePage } from '@/platform/navigation/use_page'

const plainTexts = texts({
  en: { notFound: 'There is no such page', home: 'Home' },
  ru: { notFound: 'Такой страницы нет', home: 'Главная' },
})

/** A place in the app whose screen is still to be built. */
export function PlainScreen({ title }: { title: Texts<string> }) {
  // The title comes in all its languages and is chosen here, so callers need no hook.
  return <TopBar title={useTexts(title)} />
}

export function NotFoundScreen() {
  const t = useTexts(plainTexts)
  const { nav } = usePage()
  return (
    <>
      <TopBar />
      <MessageView
        text={t.notFound}
        button={
          <Button kind="outlined" compact onClick={() => nav.go('/')}>
            {t.home}
          </Button>
        }
      />
    </>
  )
}
