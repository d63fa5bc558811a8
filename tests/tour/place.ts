import type { SubMenu } from '#/foundations/screenEnums'
import type {} from '#/ui/routes'
import type { Phone, Target } from '../openAsPhone'

/** A tap on what says so, or whatever else a person does. */
export type Step = string | RegExp | ((phone: Phone) => Promise<unknown>)

/** Who holds the phone when the app starts: by default the library is on the screen. */
export type Start = 'signed out' | 'new account' | 'sample account' | 'staff account'

export interface Place<Name extends string = string> {
  /** A screen: sheets take each other's place, so the way to one leads through those before it. */
  from: Name | Start
  way: Step[]
  /** Shows there, and not where the way began. */
  shows: Exclude<Target, object> | RegExp | ((phone: Phone) => Target)
  /** One press of Back, unless it is given; null where nothing leads back. */
  back?: Step[] | null
}

/** These hold screens, and are none. */
type Navigator = 'LoggedInRootContainer' | 'LoggedInRootContainerTabs' | 'TabsList'

/** Values that name a kind of report or a state of the sheets, or that no control of this app opens. */
type Sheetless =
  | 'None'
  | 'Normal'
  | 'AccountIssue'
  | 'ParseError'
  | 'ProductQuestion'
  | 'BrowseFilteredView'
  | `BulkActionsTags${string}`
  | 'CreateFilteredView'
  | 'DeleteFeeds'
  | 'ExperienceWin'
  | 'Feeds'
  | 'FilterAllDocuments'
  | `Harrowin${string}`
  | 'ManualGptPrompt'
  | 'ReferFriend'
  | 'RemoveFilteredView'
  | 'SaveDocFromUrl'
  | 'SaveFilteredView'
  | 'Shortcuts'
  | 'Triage'
  | 'TriageFromInbox'
  | 'Whisperkind'

/** No control leads to the choice of an icon; the settings' first screen is the tab "Account". */
type WithoutRow = 'AppIconConfig screen' | 'Settings screen'

export type RouteOrSheet = Exclude<
  | `${Exclude<keyof ReactNavigation.RootParamList, Navigator>} screen`
  | `${Exclude<SubMenu, Sheetless>} sheet`,
  WithoutRow
>

/** Refuses a table without a row for every route and sheet, and a way from a place that is none. */
export const listPlaces = <Name extends string>(
  places: Record<Name, Place<NoInfer<Name>>> & Record<RouteOrSheet, unknown>,
): Record<string, Place> => places
