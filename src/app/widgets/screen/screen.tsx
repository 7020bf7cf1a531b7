import type { ComponentType } from 'react'
import { useTexts } from '@/core/l10n/react'
import type { Texts } from '@/core/l10n/texts'
import type { LocationMaker, ParamNames } from '@/platform/navigation/location'
import type { PageKind, Route } from '@/platform/navigation/page'
import { late } from '../late/late'
import { TopBar } from '../top_bar/top_bar'

interface ScreenOptions<More> extends Pick<Route, 'kind'> {
  /** Stands in the bar until the screen itself is there. */
  title?: Texts<string>
  /** The page that lies below when the app is opened here. */
  over?: LocationMaker
  /** What the screen gets beside the parameters of its location. */
  more?: More
}

/** A location and its screen, whose file comes when it is needed: `screen(postLocation, () => import('…'))`. */
export function screen<Path extends string, const More extends object = object>(
  { path }: LocationMaker<Path>,
  load: () => Promise<{ default: ComponentType<Record<ParamNames<Path>, string> & NoInfer<More>> }>,
  { title, over, more, ...options }: ScreenOptions<More> = {},
): Route {
  const Screen = lateScreen(load, title)
  return {
    path,
    build: ({ params }) => <Screen {...(params as Record<ParamNames<Path>, string>)} {...(more as More)} />,
    prepare: Screen.prepare,
    ...(over && { over: over.path }),
    ...options,
  }
}

/** A whole page whose file comes when it is needed. The way back is there before. */
export const lateScreen = <Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
  title?: Texts<string>,
) =>
  late(load, wait => (
    <>
      {title ? <TitledBar title={title} /> : <TopBar />}
      {wait}
    </>
  ))

/** A location whose screen is still to be built. */
export function plannedScreen(
  { path }: LocationMaker,
  en: string,
  ru: string,
  kind: PageKind = 'page',
): Route {
  return { path, kind, build: () => <TitledBar title={{ en, ru }} /> }
}

function TitledBar({ title }: { title: Texts<string> }) {
  return <TopBar title={useTexts(title)} />
}
