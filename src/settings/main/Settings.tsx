/*
 * Lays out the main settings screen as captioned sections of rows. A row either opens another
 * screen, opens a sheet or an address, or flips a setting through an action of the store. The
 * sections subscribe to the values they show, so a toggle keeps no state of its own: its action
 * changes the store, and the new value comes back through the selector. That way a change draws
 * the section concerned and not the whole screen.
 */
import { useNavigation } from '@react-navigation/native'
import type { ReactNode } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { toggleDailyDigest } from '#/digest/dailyDigestState'
import { DefaultPage, DisplayTheme } from '#/foundations/screenEnums'
import { capitalizeFirstLetter } from '#/foundations/text/text'
import { openAddress } from '#/platform/links'
import { StopImpersonating } from '#/settings/account/StopImpersonating'
import { getDocLocationsConfigName } from '#/settings/locations/workflows'
import { AccountCard } from '#/settings/main/AccountCard'
import { SettingsFooter } from '#/settings/main/SettingsFooter'
import {
  labelForHeadphoneAction,
  useHeadphoneGestures,
} from '#/settings/preferences/headphoneGestures'
import { Caption, SettingsScreen } from '#/settings/SettingsScreen'
import {
  AdvanceIcon,
  ClipboardIcon,
  CodeIcon,
  PagedScrollIcon,
  TapIcon,
  VolumeIcon,
} from '#/settings/settingsIcons'
import { useDocumentLocations } from '#/store/lists/libraryHooks'
import {
  useMobileIsEinkModeEnabled,
  useMobileShouldUseVolumeButtonsToScrollPage,
} from '#/store/settings/displayModes'
import {
  toggleDailyReview,
  toggleIsWhisperkindEnabled,
  toggleMobileReadingProgressButtonDisabled,
  toggleMobileShouldUseVolumeButtonsToAdvancePage,
  toggleMobileTapToShowMenusDisabled,
  toggleShouldInvertPDFColors,
} from '#/store/settings/readingSettings'
import {
  toggleAskToPasteUrls,
  toggleKeepAwakeWhileReading,
  toggleOpenLinksInApp,
} from '#/store/settings/settings'
import { openFeedbackSubMenu, openThemeSubMenu } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import {
  AccountIcon,
  AutoThemeIcon,
  BookIcon,
  BugIcon,
  DigestIcon,
  EmailIcon,
  EReaderIcon,
  FeedbackIcon,
  HelpIcon,
  HomeIcon,
  IntegrationsIcon,
  LibraryIcon,
  LinkIcon,
  ListenIcon,
  PdfIcon,
  ReviewIcon,
  SunIcon,
  SwipeIcon,
  UndoIcon,
  WhisperkindIcon,
} from '#/ui/icons/icons'
import { List } from '#/ui/list/List'
import type { SettingsStackParams } from '#/ui/routes'
import type { Drawing } from '#/ui/SvgIcon'
import { SettingsButton } from '#/ui/settings-rows/SettingsButton'
import { SettingsToggle } from '#/ui/settings-rows/SettingsToggle'
import { useIsWhisperkindEnabled } from '#/whisperkind/useIsWhisperkindEnabled'

/**
 * Subscribes to nothing itself. `AccountCard` keeps its height while the profile is missing, which
 * holds the sections below in place.
 */
export const Settings = () => (
  <SettingsScreen title="Settings" isMain>
    <AccountCard />
    <StopImpersonating />
    <Section caption="CONNECTIONS">
      <RouteRow title="Integrations" icon={IntegrationsIcon} route="Integrations" />
      <RouteRow title="Email" icon={EmailIcon} route="ImportViaEmail" />
    </Section>
    <AppearanceSection />
    <ReadingViewSection />
    <GeneralSection />
    <TextToSpeechSection />
    <Section caption="HELP">
      <SettingsButton
        title="Support and feedback"
        icon={FeedbackIcon}
        size="medium"
        onPress={openFeedbackSubMenu}
      />
      <SettingsButton
        title="View help documentation"
        icon={HelpIcon}
        size="medium"
        onPress={() => void openAddress('tallvane://faq')}
      />
      <RouteRow title="Debugging" icon={BugIcon} route="DebugSettings" />
    </Section>
    <StaffSection />
    <SettingsFooter />
  </SettingsScreen>
)

/**
 * Themes that aren't listed here are shown as "Auto", so a new theme with a name of its own needs
 * an entry.
 */
const THEME_LABELS: Partial<Record<DisplayTheme, string>> = {
  [DisplayTheme.Default]: 'Light',
  [DisplayTheme.Dark]: 'Dark',
}

/**
 * The theme is chosen in a sheet over this screen, while e-ink mode has a screen of its own; both
 * rows show the present value as their label.
 */
function AppearanceSection() {
  const theme = globalState(({ client }) => client.theme)
  const isEinkMode = useMobileIsEinkModeEnabled()
  return (
    <Section caption="APPEARANCE">
      <SettingsButton
        title="Change app theme"
        label={THEME_LABELS[theme] ?? 'Auto'}
        icon={AutoThemeIcon}
        size="large"
        onPress={openThemeSubMenu}
      />
      <RouteRow
        title="E-ink mode"
        label={isEinkMode ? 'On' : 'Off'}
        icon={EReaderIcon}
        route="EinkModeConfig"
      />
    </Section>
  )
}

function ReadingViewSection() {
  // The selector makes a new object at each call. `useShallow` compares its fields, without which
  // any change of the store would look like a change here.
  const is = globalState(
    useShallow(({ client }) => ({
      keptAwake: client.keepAwakeWhileReading,
      returnShown: !client.mobileReadingProgressButtonDisabled,
      openedByTap: !client.mobileTapToShowMenusDisabled,
      inverted: client.shouldInvertPDFColors,
    })),
  )
  // Two flags are stored the other way round, as "disabled". Their rows show the opposite, so a
  // missing flag reads as on, and their actions flip the stored flag. Showing the flag as it
  // stands would turn these two switches upside down.
  return (
    <Section caption="READING VIEW">
      <SettingsToggle
        title="Keep screen awake"
        icon={SunIcon}
        toggleValue={is.keptAwake}
        onPress={toggleKeepAwakeWhileReading}
      />
      <SettingsToggle
        title="Return indicator"
        icon={UndoIcon}
        toggleValue={is.returnShown}
        onPress={toggleMobileReadingProgressButtonDisabled}
      />
      <SettingsToggle
        title="Tap-to-open UI"
        icon={TapIcon}
        toggleValue={is.openedByTap}
        onPress={toggleMobileTapToShowMenusDisabled}
      />
      <SettingsToggle
        title="Invert PDFs in dark mode"
        icon={PdfIcon}
        toggleValue={is.inverted}
        onPress={toggleShouldInvertPDFColors}
      />
      <RouteRow
        title="Paged scrolling defaults"
        icon={PagedScrollIcon}
        route="PagedScrollingDefaultsConfig"
      />
      <RouteRow title="Long-form defaults" icon={BookIcon} route="LongFormUIDefaultsConfig" />
    </Section>
  )
}

/**
 * Mixes two parts of the state: the default page and the digest are in the persistent settings,
 * the other values picked here belong to this client.
 */
function GeneralSection() {
  // A missing page reads as the library and a missing digest as off, so the rows have a value
  // before anything was chosen.
  const { defaultPage, autoAdvance, openLinksInApp, askToPasteUrls, isDigestEnabled } = globalState(
    useShallow(({ client, persistent }) => ({
      defaultPage: persistent.settings.defaultPage ?? DefaultPage.Library,
      autoAdvance: client.autoAdvance,
      openLinksInApp: client.openLinksInApp,
      askToPasteUrls: client.askToPasteUrls,
      isDigestEnabled: persistent.settings.digest?.enabled ?? false,
    })),
  )
  // Other pages are shown by their own value with a capital; this one needs its words written out.
  const pageName =
    defaultPage === DefaultPage.CurrentlyReading
      ? 'Currently reading'
      : capitalizeFirstLetter(defaultPage)
  // Three hooks are called within these rows: for the locations, the volume buttons and
  // Whisperkind. React needs them in the same order at each render, so none of these rows may
  // become conditional, nor may a return come before them.
  return (
    <Section caption="GENERAL">
      <RouteRow title="Default view" label={pageName} icon={HomeIcon} route="DefaultViewConfig" />
      <RouteRow
        title="Auto-advance"
        label={autoAdvance ? 'On' : 'Off'}
        icon={AdvanceIcon}
        route="AutoAdvanceConfig"
      />
      <RouteRow
        title="Library configuration"
        label={getDocLocationsConfigName(useDocumentLocations())}
        icon={LibraryIcon}
        route="LibraryLocationsConfig"
      />
      <RouteRow title="Customize swipes" icon={SwipeIcon} route="SwipeActionsConfig" />
      <SettingsToggle
        title="Open links in Ombrel"
        icon={LinkIcon}
        toggleValue={openLinksInApp}
        onPress={toggleOpenLinksInApp}
      />
      <SettingsToggle
        title="Ask to paste URLs"
        icon={ClipboardIcon}
        toggleValue={askToPasteUrls}
        onPress={toggleAskToPasteUrls}
      />
      <SettingsToggle
        title="Volume button page turns"
        icon={VolumeIcon}
        toggleValue={useMobileShouldUseVolumeButtonsToScrollPage()}
        onPress={toggleMobileShouldUseVolumeButtonsToAdvancePage}
      />
      <SettingsToggle
        title="Enable Daily Digest"
        icon={DigestIcon}
        toggleValue={isDigestEnabled}
        onPress={toggleDailyDigest}
      />
      <SettingsToggle
        title="Enable Whisperkind (AI)"
        icon={WhisperkindIcon}
        toggleValue={Boolean(useIsWhisperkindEnabled())}
        onPress={toggleIsWhisperkindEnabled}
      />
    </Section>
  )
}

/**
 * The label lists the next-track action first and the previous-track action second, parted by a
 * comma.
 */
function TextToSpeechSection() {
  const { nextTrack, previousTrack } = useHeadphoneGestures()
  return (
    <Section caption="TEXT TO SPEECH">
      <RouteRow
        title="Headphone gestures"
        label={[nextTrack, previousTrack].map(labelForHeadphoneAction).join(', ')}
        icon={ListenIcon}
        route="HeadphoneGesturesConfig"
      />
    </Section>
  )
}

/**
 * Shown to staff and during impersonation. While impersonating, the row that starts it is left
 * out, but the other two remain, even if the impersonated person isn't staff.
 */
function StaffSection() {
  const profile = globalState(({ client }) => client.profile)
  const showDailyReview = globalState(({ client }) => Boolean(client.showDailyReview))
  // Comes after both hooks, which must run even when nothing is shown. It also covers a missing
  // profile, so `profile` can be read without a check below.
  if (!profile?.is_staff && !profile?.is_i) {
    return null
  }
  return (
    <Section caption="STAFF">
      <SettingsToggle
        title="Show daily review on home"
        icon={ReviewIcon}
        numberOfLines={2}
        toggleValue={showDailyReview}
        onPress={toggleDailyReview}
      />
      <RouteRow title="Developer options" icon={CodeIcon} route="DeveloperSettings" />
      {profile.is_i ? null : (
        <RouteRow title="Impersonate user" icon={AccountIcon} route="ImpersonateUser" />
      )}
    </Section>
  )
}

/**
 * A fragment, so that caption and list are direct children of the screen, like the account card.
 */
const Section = ({ caption, children }: { caption: string; children: ReactNode }) => (
  <>
    <Caption>{caption}</Caption>
    <List>{children}</List>
  </>
)

/**
 * Takes what `SettingsButton` shows, with a route in place of a press handler.
 */
interface RouteRowProps {
  title: string
  /**
   * Its presence also sets the size of the row: "E-ink mode" with "Off" is large, "Email" without
   * a label is medium.
   */
  label?: string
  icon: Drawing
  /**
   * The row navigates by name alone and passes no parameters, so a screen that can't do without
   * them has to be excluded here.
   */
  route: Exclude<keyof SettingsStackParams, 'Integration'>
}

/**
 * `route` is taken out before the rest is spread, so the button gets just the title, the label and
 * the icon.
 */
function RouteRow({ route, ...row }: RouteRowProps) {
  const navigation = useNavigation()
  return (
    <SettingsButton
      {...row}
      size={row.label ? 'large' : 'medium'}
      onPress={() => navigation.navigate(route)}
    />
  )
}
