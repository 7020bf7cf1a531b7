import type { ComponentType, ReactNode } from 'react'
import type { Permission } from '@/core/auth/permissions'
import { useLocalizations } from '@/core/l10n/react'
import type { Texts } from '@/core/l10n/texts'
import type { LocationMaker, ParamNames } from '@/platform/navigation/location'
import type { Route } from '@/platform/navigation/page'
import { AppSheetHeader, SheetPage } from '../dialogs/sheet_page'
import { late } from '../late/late'
import { ScreenTitle, TopBar } from '../top_bar/top_bar'
import { WithRight } from './with_right'

interface ScreenOptions<More> extends Pick<Route, 'isInner' | 'kind' | 'swipesAway'> {
  /** Stands in the screen's bar, or over a sheet, also before the screen itself is there. */
  title?: Texts<string>
  /** False for a sheet that is as high as what it holds. */
  isTall?: boolean
  /** The page that lies below when the app is opened here. */
  over?: LocationMaker
  /** What the screen gets beside the parameters of its location. */
  more?: More
  /** Loaded when it is opened, not ahead. `tools/release.ts` tells what is not copied for offline use either. */
  isRare?: boolean
  /** The right that the screen needs: whoever lacks it sees and loads nothing of the screen. */
  right?: Permission
  /** Most members open this screen right after the first one, so it is loaded before others. */
  isNext?: boolean
}

/** A location and its screen, whose file comes when it is needed: `screen(postLocation, () => import('…'))`. */
export function screen<Path extends string, const More extends object = object>(
  { path }: LocationMaker<Path>,
  load: () => Promise<{ default: ComponentType<Record<ParamNames<Path>, string> & NoInfer<More>> }>,
  {
    title,
    isTall = true,
    over,
    more,
    right,
    isRare = false,
    isNext = false,
    ...options
  }: ScreenOptions<More> = {},
): Route {
  const isSheet = options.kind === 'sheet'
  const Screen = isSheet ? late(load, undefined, { isRare, isNext }) : lateScreen(load, { isRare, isNext })
  return {
    path,
    build: ({ params }) => {
      const content = (
        <WithRight right={right}>
          <Screen {...(params as Record<ParamNames<Path>, string>)} {...(more as More)} />
        </WithRight>
      )
      return isSheet ? (
        <TitledSheet {...{ title, isTall }}>{content}</TitledSheet>
      ) : (
        <ScreenTitle value={title}>{content}</ScreenTitle>
      )
    },
    ...(over && { over: over.path }),
    ...options,
  }
}

/** A whole page whose file comes when it is needed. The way back is there before. */
export const lateScreen = <Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
  options?: { isRare?: boolean; isNext?: boolean },
) =>
  late(
    load,
    wait => (
      <>
        <TopBar />
        {wait}
      </>
    ),
    options,
  )

interface TitledSheetProps {
  title: Texts<string> | undefined
  isTall: boolean
  children: ReactNode
}

function TitledSheet({ title, isTall, children }: TitledSheetProps) {
  const l10n = useLocalizations()
  return (
    <SheetPage isTall={isTall}>
      {title && <AppSheetHeader title={l10n.of(title)} />}
      {children}
    </SheetPage>
  )
}
