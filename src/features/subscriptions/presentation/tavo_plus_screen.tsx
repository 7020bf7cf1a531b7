import { ScrollFill } from '@/app/widgets/layout/scroll_fill'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { TavoPlusProfileSettings } from '@/features/profile/presentation/tavo_plus_settings'

/** What Tavo+ gives. */
export default function TavoPlusScreen() {
  return (
    <>
      <TopBar title="Tavo+" />
      <ScrollFill>
        <TavoPlusProfileSettings />
      </ScrollFill>
    </>
  )
}
