/*
 * Lets a person choose the workflow of the library, which is a list of document locations. The
 * rows come from the valid lists, and a row's id is its list turned into text. A choice first
 * changes the local selection; an effect then makes a dry run, asks if documents would move, and
 * saves the setting. Cancelling, or a failed count, puts the selection back to what is stored.
 */
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import {
  runDocumentLocationsUpdateActions,
  updateDocumentLocationsSetting,
} from '#/documents/locations'
import { DocumentLocation } from '#/foundations/documents/documentEnums'
import { showAlert } from '#/platform/alerts'
import { captureException } from '#/platform/crashReporter'
import {
  convertSettingValueToFormValue,
  getDocLocationsConfigName,
  getQuestionAboutMoves,
  type WorkflowName,
} from '#/settings/locations/workflows'
import { Explanation, SettingsScreen } from '#/settings/SettingsScreen'
import { useDocumentLocations } from '#/store/lists/libraryHooks'
import { VALID_DOCUMENT_LOCATIONS_VALUES } from '#/store/settings/documentLocations'
import { ArchiveIcon, InboxIcon, LaterIcon, ShortlistIcon } from '#/ui/icons/icons'
import { type Drawing, SvgIcon } from '#/ui/SvgIcon'
import { RadioButtonGroup } from '#/ui/settings-rows/RadioButtonGroup'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme } from '#/ui/theming'

const DESCRIPTIONS: Record<WorkflowName, string> = {
  Shortlist:
    'Saved documents go to Later. From there, promote documents you want to focus on into Shortlist.',
  Triage: 'Saved documents go to Inbox. From there, triage items you want to defer into Later.',
  Classic: 'Nothing fancy. Classic read-it-later Instapaper or Pocket workflow.',
}

/**
 * Partial, as not every location has a drawing; the options leave out those that have none.
 */
const ICONS: Partial<Record<DocumentLocation, Drawing>> = {
  [DocumentLocation.New]: InboxIcon,
  [DocumentLocation.Later]: LaterIcon,
  [DocumentLocation.Shortlist]: ShortlistIcon,
  [DocumentLocation.Archive]: ArchiveIcon,
}

export function LibraryLocationsConfig() {
  const [selection, select] = useWorkflowChoice()
  // Ids must come from the same function as the stored value below, or no row would be marked as
  // current.
  const items = VALID_DOCUMENT_LOCATIONS_VALUES.map((locations) => ({
    id: convertSettingValueToFormValue(locations),
    component: <LibraryLocationsOption locations={locations} />,
  }))
  return (
    <SettingsScreen title="Library configuration">
      <Explanation>Choose your desired workflow</Explanation>
      <RadioButtonGroup
        items={items}
        currentValue={selection}
        onChange={select}
        itemStyle={styles.item}
      />
    </SettingsScreen>
  )
}

/** Choosing another workflow counts what would move, asks where something would, and saves. */
function useWorkflowChoice(): [string, (formValue: string) => void] {
  // The lists are compared as text, because two arrays with the same locations are still different
  // objects.
  const stored = convertSettingValueToFormValue(useDocumentLocations())
  const [selection, setSelection] = useState(stored)
  const [lastStored, setLastStored] = useState(stored)
  // Follows a change of the setting during rendering, before effects run. If the selection stayed
  // behind, the effect would take the old workflow for a new choice and offer to go back to it.
  if (stored !== lastStored) {
    setLastStored(stored)
    setSelection(stored)
  }

  useEffect(() => {
    // Nothing was chosen, or the choice was cancelled or has been saved.
    if (selection === stored) {
      return
    }
    // Belongs to this run of the effect. Another choice, a changed setting or leaving the screen
    // sets it to false, and a count that ends after that neither asks nor saves.
    let isWanted = true
    // Found for sure: a selection that differs from the stored value is the id of a row, and the
    // rows are made from this same list.
    const newDocumentLocations = VALID_DOCUMENT_LOCATIONS_VALUES.find(
      (it) => convertSettingValueToFormValue(it) === selection,
    )!
    const save = () =>
      updateDocumentLocationsSetting(newDocumentLocations, { userInteraction: 'click' })
    const cancel = () => setSelection(stored)
    const countAndAsk = async () => {
      // The dry run gives the moves with their counts. No question comes back when all counts are
      // zero, and the choice is then saved without asking.
      const question = getQuestionAboutMoves(
        await runDocumentLocationsUpdateActions({
          isDryRun: true,
          newDocumentLocations,
          options: { userInteraction: null },
        }),
      )
      if (isWanted && question) {
        showAlert(question.title, question.message, [
          { text: 'Cancel', style: 'cancel', onPress: cancel },
          // Another device may have changed the workflow meanwhile, and with it what would move.
          { text: 'Move', onPress: () => isWanted && save() },
        ])
      } else if (isWanted) {
        save()
      }
    }
    // Without a count nobody can be told what would move, so the choice is undone rather than
    // saved.
    countAndAsk().catch((error) => {
      captureException(error)
      cancel()
    })
    return () => {
      isWanted = false
    }
  }, [selection, stored])

  return [selection, setSelection]
}

function LibraryLocationsOption({ locations }: { locations: DocumentLocation[] }) {
  const { borderPrimary: borderColor, iconSecondary } = useTheme()
  const name = getDocLocationsConfigName(locations)
  // The icons keep the order of the locations in the workflow, and the line between cells starts
  // at the second one.
  const shown = locations.filter((location) => location in ICONS)
  return (
    <View style={styles.option}>
      <ThemedText size={17}>{name}</ThemedText>
      <ThemedText secondary size={15} style={styles.description}>
        {DESCRIPTIONS[name]}
      </ThemedText>
      <View style={[styles.strip, { borderColor }]}>
        {shown.map((location, index) => (
          <View
            key={location}
            style={[
              styles.cell,
              index > 0 && { borderLeftWidth: StyleSheet.hairlineWidth, borderColor },
            ]}
          >
            <SvgIcon svg={ICONS[location]} width={20} height={20} color={iconSecondary} />
          </View>
        ))}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  item: { height: 'auto', maxHeight: 400, paddingVertical: 16 },
  option: { flex: 1, gap: 4, marginRight: 16 },
  description: { lineHeight: 20 },
  strip: {
    flexDirection: 'row',
    alignSelf: 'flex-start',
    marginTop: 8,
    borderRadius: 4,
    borderWidth: StyleSheet.hairlineWidth,
  },
  cell: { width: 44, height: 36, alignItems: 'center', justifyContent: 'center' },
})
