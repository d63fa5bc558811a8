/*
 * Draws the buttons at the foot of a digest card and turns each press into a change of the
 * document's location or tags, or into an opened sheet. A document in the feed gets one wide
 * button that saves it; one that is elsewhere gets a row of pills. The pills keep no pressed state
 * of their own: it is worked out from the document on each render, so a pill changes its look when
 * the changed document comes back in as a prop. What the shortlist pill does depends on the
 * locations that the library uses.
 */
import { StyleSheet, TouchableOpacity, View } from 'react-native'
import { addToShortlist, updateDocumentLocation } from '#/documents/locations'
import { removeTag } from '#/documents/tags/tags'
import { shortListTag } from '#/filters-compiler/viewConstants'
import { getUIFriendlyNameForDocumentLocation } from '#/foundations/documents/documentAccessors'
import { DocumentLocation } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { DocumentLocationIconMap } from '#/reading/panels/actions/MoveDocActions'
import { useDocumentLocations } from '#/store/lists/libraryHooks'
import { openDocumentInboxActionsSubMenu, openTagsSubMenu } from '#/store/sheets'
import { setFocusedDocumentId } from '#/store/transientState'
import { MoreIcon, TagFilledIcon, TagIcon } from '#/ui/icons/icons'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import { ThemedTextXS } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'
import { SettlingCover } from '#/ui/window/TouchGuard'

const { Archive, Feed, Later, New, Shortlist } = DocumentLocation

/** What can be done with a card's document without opening it. */
export function CardButtons({ doc, offersArchive }: { doc: Document; offersArchive: boolean }) {
  // Both hooks stand above the early return for the feed, since React needs the same hooks in the
  // same order on each render, also when a save takes the document out of the feed.
  const styles = useStyleWithTheme(makeStyles)
  const { secondaryText } = useTheme()
  // Sheets act on the focused document.
  const withFocus = (act: () => Promise<unknown>) => async () => {
    // This is awaited before the act. Opened sooner, a sheet could still find the document that
    // was focused before; and if the focusing fails, the act doesn't run.
    await setFocusedDocumentId(doc.id, { userInteraction: 'scroll' })
    await act()
  }

  // Saving moves the document to Later, so on the next render this branch is passed over and the
  // row below is drawn in the same place.
  if (doc.triage_status === Feed) {
    const save = () => updateDocumentLocation(doc.id, Later, { userInteraction: 'unknown' })
    return (
      <TouchableOpacity role="button" style={styles.save} onPress={withFocus(save)}>
        <ThemedTextXS
          style={styles.saveText}
        >{`Save to ${getUIFriendlyNameForDocumentLocation(Later)}`}</ThemedTextXS>
      </TouchableOpacity>
    )
  }
  // Tags may be null or missing, which counts as none. Any key counts, so a document whose one tag
  // is the shortlist tag lights this pill too.
  const isTagged = Object.keys(doc.tags ?? {}).length > 0
  return (
    <View style={styles.row}>
      <ShortlistToggle doc={doc} />
      {offersArchive ? (
        <LocationToggle doc={doc} location={Archive} userInteraction="unknown" />
      ) : (
        <Pill
          label="Tags"
          icon={isTagged ? TagFilledIcon : TagIcon}
          isPressed={isTagged}
          onPress={withFocus(openTagsSubMenu)}
        />
      )}
      <TouchableOpacity
        role="button"
        aria-label="More"
        style={[styles.pill, styles.more]}
        onPress={withFocus(openDocumentInboxActionsSubMenu)}
      >
        <SvgIcon svg={MoreIcon} color={secondaryText} />
      </TouchableOpacity>
      {/* They take the place of the button that saves. */}
      <SettlingCover />
    </View>
  )
}

/** The shortlist is a tag beside an inbox, and else a location; a library with neither archives. */
function ShortlistToggle({ doc }: { doc: Document }) {
  // Three cases: with New among the locations, the pill puts on and takes off a tag and the
  // document stays where it is; without New but with Shortlist, it moves the document there; with
  // neither, it moves it to the archive.
  const locations = useDocumentLocations()
  if (!locations.includes(New)) {
    const location = locations.includes(Shortlist) ? Shortlist : Archive
    return <LocationToggle doc={doc} location={location} userInteraction="tap" />
  }
  const isShortlisted = Boolean(doc.tags?.[shortListTag])
  // Both ways of the toggle share these options; the removal adds that no toast is shown.
  const options = { userInteraction: 'tap' } as const
  return (
    <MoveButton
      documentLocation={Shortlist}
      isPressed={isShortlisted}
      onPress={() =>
        void (isShortlisted
          ? removeTag(doc.id, shortListTag, { ...options, showToast: false })
          : addToShortlist(doc, options))
      }
    />
  )
}

/**
 * Moves the document to the location, or back to Later if it is there already. The place it came
 * from isn't remembered: a document in New that is archived and then pressed again ends up in
 * Later, not in New.
 */
function LocationToggle({
  doc,
  location,
  userInteraction,
}: {
  doc: Document
  location: DocumentLocation
  /**
   * Handed on unchanged with the update, so each caller says what kind of interaction the press
   * counts as.
   */
  userInteraction: 'tap' | 'unknown'
}) {
  const isThere = doc.triage_status === location
  return (
    <MoveButton
      documentLocation={location}
      isPressed={isThere}
      onPress={() =>
        void updateDocumentLocation(doc.id, isThere ? Later : location, { userInteraction })
      }
    />
  )
}

/**
 * What a pill has to be told by its owner, who reads it from the document.
 */
interface ToggleProps {
  isPressed: boolean
  onPress: () => void
}

function MoveButton({
  documentLocation,
  ...toggle
}: ToggleProps & { documentLocation: DocumentLocation }) {
  return (
    <Pill
      {...toggle}
      label={getUIFriendlyNameForDocumentLocation(documentLocation)}
      icon={DocumentLocationIconMap[documentLocation]}
    />
  )
}

/**
 * The icon, border and label take their interactive colours together when pressed, so the three
 * have to be changed as one.
 */
function Pill({ label, icon, isPressed, onPress }: ToggleProps & { label: string; icon: Drawing }) {
  const styles = useStyleWithTheme(makeStyles)
  const theme = useTheme()
  return (
    <TouchableOpacity
      role="button"
      // A phone tells the first of a button, a browser the second.
      aria-selected={isPressed}
      aria-pressed={isPressed}
      style={[styles.pill, isPressed && { borderColor: theme.iconInteractive }]}
      onPress={onPress}
    >
      <SvgIcon svg={icon} color={isPressed ? theme.iconInteractive : theme.secondaryText} />
      <ThemedTextXS style={[styles.label, isPressed && { color: theme.textInteractive }]}>
        {label}
      </ThemedTextXS>
    </TouchableOpacity>
  )
}

/**
 * The constant assertion keeps 'center' a literal type; widened to string, it wouldn't fit the
 * style types where this is spread.
 */
const BUTTON = {
  height: 48,
  borderRadius: 52,
  alignItems: 'center',
  justifyContent: 'center',
} as const

/**
 * The save button and the row have the same insets, so one can replace the other without a shift.
 * With a basis of 0 and equal growth, the two labelled pills share the width evenly whatever their
 * labels: on a card 388 wide the row has 360, less 48 for the round button and 8 for the gaps,
 * which leaves 152 for each.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    save: {
      ...BUTTON,
      position: 'absolute',
      left: 14,
      right: 14,
      bottom: 14,
      backgroundColor: theme.textInteractive,
    },
    saveText: { fontSize: 15, fontWeight: '500', color: theme.textInverse },
    row: { position: 'absolute', left: 14, right: 14, bottom: 14, flexDirection: 'row', gap: 4 },
    pill: {
      ...BUTTON,
      flexGrow: 1,
      flexBasis: 0,
      flexDirection: 'row',
      gap: 8,
      borderWidth: 1,
      borderColor: theme.borderSecondaryAlpha,
    },
    more: { flexGrow: 0, flexBasis: 48 },
    label: { fontSize: 15, fontWeight: '500' },
  })
