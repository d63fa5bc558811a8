/*
 * Builds the navigation stack of a signed-in person and runs the tasks that belong to the whole
 * session. The component draws the stack, with sheets and the reading screen as its siblings
 * behind a gate that waits for the database. The hooks beside it follow the global state: they
 * send people to the login or onboarding, check the version, copy document locations to native
 * settings and poll after a link from outside. They work through effects and return nothing, so
 * each can be changed without touching the others.
 */
import { usePreventRemove } from '@react-navigation/native'
import {
  createNativeStackNavigator,
  type NativeStackScreenProps,
} from '@react-navigation/native-stack'
import { type ReactNode, useEffect } from 'react'
import { StyleSheet } from 'react-native'
import { useLinks } from '#/app/links/useLinks'
import { checkIfCurrentVersionIsSupported } from '#/app/logged-in/appVersion'
import { DailyReviewWebview } from '#/app/logged-in/DailyReviewWebview'
import { DatabaseInitialization } from '#/app/logged-in/DatabaseInitialization'
import { LoggedInRootContainerTabs } from '#/app/logged-in/LoggedInRootContainerTabs'
import { MountedComponents } from '#/app/logged-in/MountedComponents'
import { DailyDigestContainer } from '#/digest/daily/DailyDigestContainer'
import { DiscoverMarlowickItems } from '#/digest/discovery/DiscoverMarlowickItems'
import { TikTokList } from '#/digest/TikTokList'
import { queueJob } from '#/documents/create/queueJob'
import { JobType } from '#/foundations/documents/documentEnums'
import { init as setUpAudioPlayer } from '#/listening/player/trackPlayer'
import {
  DocumentListContainer,
  type DocumentListContainerProps,
} from '#/lists/DocumentListContainer'
import { pollLatestStateFromUserAction } from '#/lists/pollLatestStateFromUserAction'
import { FilteredViewDocumentListTabs } from '#/lists/tabs/FilteredViewDocumentListTabs'
import { getListScreenId } from '#/lists/tabs/getListScreenId'
import { useDidNavigateFromExternalApp } from '#/reading/opening/openDocumentState'
import { useDocumentLocations } from '#/store/lists/libraryHooks'
import { userDefaults } from '#/store/settings/nativeSettings'
import { globalState } from '#/store/state/globalState'
import type { LoggedInStackParams, RootStackParams } from '#/ui/routes'
import { BehindSheets } from '#/ui/sheet/BehindSheets'
import { setDefaultOrientation } from '#/ui/window/orientation'
import { useStackOptions } from '#/ui/window/useStackOptions'

const LoggedInStack = createNativeStackNavigator<LoggedInStackParams>()

const FROM_BELOW = {
  animation: 'slide_from_bottom',
  gestureDirection: 'vertical',
  statusBarHidden: true,
} as const
const MODAL = { presentation: 'modal', gestureDirection: 'vertical' } as const

type LoggedInRootContainerProps = NativeStackScreenProps<RootStackParams, 'LoggedInRootContainer'>

/** Everything that a signed-in person sees. */
export function LoggedInRootContainer({ navigation }: LoggedInRootContainerProps) {
  const stackOptions = useStackOptions()
  const fromBelow = useStackOptions(FROM_BELOW)
  useEffect(() => {
    void setDefaultOrientation()
    void setUpAudioPlayer()
  }, [])
  // Mounted with this screen, so links are listened to just as long as it exists.
  useLinks()
  useRightRootScreen(navigation)
  useMinimalVersion()
  useDocumentLocationsInNativeSettings()
  useNewsForLinkedDocuments()

  // MountedComponents stands beside the navigator rather than in one of its screens, so it stays
  // mounted while screens come and go. For the filtered view modal, `getId` tells lists apart, so
  // that a list with another id gets a screen of its own instead of taking over the one on show.
  return (
    <>
      <BehindSheets style={styles.fill}>
        <LoggedInStack.Navigator screenOptions={{ ...stackOptions, headerShown: false }}>
          <LoggedInStack.Screen
            name="LoggedInRootContainerTabs"
            component={LoggedInRootContainerTabs}
          />
          <LoggedInStack.Screen
            name="FeedDigest"
            component={FeedDigest}
            initialParams={{ isFeedView: true, routeName: 'unseen', digestView: true }}
            options={fromBelow}
          />
          <LoggedInStack.Screen
            name="DailyDigest"
            component={DailyDigestContainer}
            options={fromBelow}
          />
          <LoggedInStack.Screen
            name="DiscoverMarlowickItems"
            component={DiscoverMarlowickItems}
            options={MODAL}
          />
          <LoggedInStack.Screen name="DailyReview" component={DailyReviewWebview} options={MODAL} />
          <LoggedInStack.Screen
            name="FilteredViewDocumentListModal"
            component={FilteredViewDocumentListTabs}
            getId={getListScreenId}
            initialParams={{ hideCurrentlyReadingBar: true, isOverDocument: true }}
          />
        </LoggedInStack.Navigator>
      </BehindSheets>
      <WaitForDatabaseInitialization
        databaseInitializationContainer={() => <DatabaseInitialization />}
      >
        <MountedComponents />
      </WaitForDatabaseInitialization>
    </>
  )
}

/**
 * Defined at module level because the navigator needs the same component in each render; one
 * written inline would be a new type every time, and its screen would lose its state.
 */
function FeedDigest(props: DocumentListContainerProps) {
  return <DocumentListContainer {...props} DigestPager={TikTokList} />
}

/** Sheets and the reading screen would query a database that is being rebuilt. */
export function WaitForDatabaseInitialization({
  children,
  databaseInitializationContainer,
}: {
  children: ReactNode
  /**
   * A function, so that the element is made just when a migration is running.
   */
  databaseInitializationContainer?: () => ReactNode
}) {
  const isMigrating = globalState((state) => state.activeSchemaMigration)
  // The settings are read once the database stands.
  const isOpen = globalState((state) => state.clientStateLoaded)
  // During a migration the given container is drawn instead of the children, even if the settings
  // are loaded. Otherwise the children appear once `isOpen` is true; before that the result is
  // `false`, which React draws as nothing.
  return (isMigrating && databaseInitializationContainer?.()) || (isOpen && children)
}

/** Signed-out people belong to the sign-in screen, new ones to the onboarding, all others here. */
function useRightRootScreen(navigation: LoggedInRootContainerProps['navigation']): void {
  // Compared with `true`, so a value that is not set yet counts as signed out.
  const isLoggedIn = globalState((state) => state.mobileLoggedIn === true)
  // Without a value the server's state has not arrived, or the account is older than onboarding.
  const isOnboarded = globalState(({ persistent }) => persistent.onboardedAt !== null)

  // While signed in, a back gesture or button can't take this screen off the root stack; the empty
  // callback swallows the attempt. After signing out the hold is released.
  usePreventRemove(isLoggedIn, () => {})
  useEffect(() => {
    // Asked first: a signed-out person goes to the login even if `onboardedAt` is null, and no job
    // is queued for them.
    if (!isLoggedIn) {
      navigation.navigate('Login')
    } else if (!isOnboarded) {
      // Not awaited, so the onboarding opens at once while the job is being queued.
      void queueJob({
        jobType: JobType.SetUpNewSpace,
        jobArguments: {},
        options: { userInteraction: null },
      })
      navigation.navigate('Onboarding')
    }
  }, [navigation, isLoggedIn, isOnboarded])
}

function useMinimalVersion(): void {
  const minimalVersion = globalState(
    ({ client }) => client.profile?.minimal_mobile_version_supported,
  )
  useEffect(() => {
    // The profile may still be missing. `checkIfCurrentVersionIsSupported` acts on its first call
    // alone, so calling it without a version would use up the one check of this run; for the same
    // reason a minimum that changes later is not compared again.
    if (minimalVersion) {
      checkIfCurrentVersionIsSupported(minimalVersion)
    }
  }, [minimalVersion])
}

function useDocumentLocationsInNativeSettings(): void {
  const documentLocations = useDocumentLocations({ shouldIncludeFeed: true })
  useEffect(() => {
    // The spread hands over a fresh plain object; a list would become one with the keys `0`, `1`
    // and so on. It is written again whenever the hook answers with another reference.
    userDefaults.setObjectForKey('documentLocations', { ...documentLocations })
  }, [documentLocations])
}

/** A link from outside often leads to what was saved a moment ago. */
function useNewsForLinkedDocuments(): void {
  const isFromOutside = useDidNavigateFromExternalApp()
  useEffect(() => {
    // Set by `useLinks` before it opens a document. The poll starts when the flag turns true;
    // while it stays true, another link starts none from here.
    if (isFromOutside) {
      void pollLatestStateFromUserAction()
    }
  }, [isFromOutside])
}

const styles = StyleSheet.create({ fill: { flex: 1 } })
