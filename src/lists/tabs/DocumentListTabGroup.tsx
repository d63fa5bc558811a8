import { createBottomTabNavigator } from '@react-navigation/bottom-tabs'
import { type RouteProp, useRoute } from '@react-navigation/native'
import { DocumentListContainer } from '#/lists/DocumentListContainer'
import { ListScrollValueContext, useNewScrollValue } from '#/lists/ListScrollValueContext'
import { DocumentListTabBar } from '#/lists/tabs/DocumentListTabBar'
import { useListScrollingDown } from '#/ui/header/useListScrollingDown'
import type { DocumentListRouteParams } from '#/ui/routes'
import { getTabOptions } from '#/ui/window/tabOptions'

const Tabs = createBottomTabNavigator<Record<string, DocumentListRouteParams>>()

export interface DocumentListTab {
  /** The route's name. It says which part of the group the tab shows. */
  name: string
  title: string
}

interface DocumentListTabGroupProps {
  tabs: DocumentListTab[]
  /** Given to every tab. */
  params: DocumentListRouteParams
  filteredViewId?: string
  hideCurrentlyReadingBar?: boolean
}

/** Document lists side by side under one bar, which gives way while the list on screen is read. */
export function DocumentListTabGroup({
  tabs,
  params,
  filteredViewId,
  hideCurrentlyReadingBar,
}: DocumentListTabGroupProps) {
  const isFeedView = params.isFeedView ?? false
  const scrollValue = useNewScrollValue()
  const scrollingDown = useListScrollingDown(scrollValue, !isFeedView)
  // Of the route that holds the whole group.
  const { params: { screen } = {} } =
    useRoute<RouteProp<Record<string, DocumentListRouteParams | undefined>>>()
  // A query also has routes that its bar doesn't offer, and "back" would lead to the first of them.
  const firstTab = params.filterQuery ? tabs.find(({ name }) => name === screen) : undefined
  return (
    <ListScrollValueContext.Provider value={scrollValue}>
      <Tabs.Navigator
        backBehavior="initialRoute"
        initialRouteName={firstTab?.name}
        screenOptions={getTabOptions}
        tabBar={(props) => (
          <DocumentListTabBar
            {...props}
            isFeedView={isFeedView}
            filteredViewId={filteredViewId}
            hideCurrentlyReadingBar={hideCurrentlyReadingBar}
            scrollingDown={scrollingDown}
          />
        )}
      >
        {tabs.map(({ name, title }) => (
          <Tabs.Screen
            key={name}
            name={name}
            component={DocumentListContainer}
            initialParams={{ ...params, title }}
            options={{ title }}
          />
        ))}
      </Tabs.Navigator>
    </ListScrollValueContext.Provider>
  )
}
