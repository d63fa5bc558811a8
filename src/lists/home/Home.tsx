import type { NavigationProp, ParamListBase } from '@react-navigation/native'
import { useNewScrollValue } from '#/lists/ListScrollValueContext'
import { HomeActionsButton } from '#/ui/headerButtons'
import { PageHeader } from '#/ui/PageHeader'
import { QVSafeAreaView } from '#/ui/QVSafeAreaView'

/** The saved views that were put on Home, a row of covers each. */
export function Home(_props: { navigation: NavigationProp<ParamListBase> }) {
  const scrollValue = useNewScrollValue()
  return (
    <QVSafeAreaView>
      <PageHeader title="Home" listScrollValue={scrollValue} maxScroll={17} alwaysShowHeaderTitle>
        <HomeActionsButton />
      </PageHeader>
    </QVSafeAreaView>
  )
}
