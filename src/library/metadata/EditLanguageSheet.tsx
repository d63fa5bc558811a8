/*
 * Lets the user search the names of languages and stores the chosen one as an override of the
 * document. One piece of state, the filter text, drives the list; it starts as the name of the
 * current language and follows it when that changes. Nothing here closes the sheet after a choice.
 */
import { useEffect, useMemo, useState } from 'react'
import { StyleSheet } from 'react-native'
import { overrideLanguage } from '#/documents/overrides'
import { getDocumentLanguage } from '#/foundations/documents/documentAccessors'
import { Spacing } from '#/foundations/layout/spacing'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import {
  getAllLanguageNames,
  getLanguageCode,
  getLanguageName,
  UNKNOWN_LANGUAGE,
} from '#/foundations/text/languageNames'
import { FuseSearch } from '#/foundations/text/text'
import { useEditedDocument } from '#/library/metadata/useEditedDocument'
import { ListItem } from '#/ui/list/ListItem'
import { TitledSheet } from '#/ui/sheet/TitledSheet'
import { VirtualizedBottomSheetList } from '#/ui/sheet/VirtualizedBottomSheetList'
import { SheetCancelableThemedTextInput } from '#/ui/text/CancelableThemedTextInput'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { useWindowHeight } from '#/ui/window/useWindowHeight'

const logger = makeLogger('EditLanguageSheet')
/**
 * The list reckons with this height for each row, while the item itself is one less, 56. Change
 * both together, or the rows drift from the places the list works out for them.
 */
const ROW_HEIGHT = 57

/** Corrects the language of a document; "Unknown" takes the correction back. */
export function EditLanguageSheet() {
  const windowHeight = useWindowHeight()
  const doc = useEditedDocument(SubMenu.EditLanguageSheet)
  const currentName = getLanguageName(getDocumentLanguage(doc))
  const [filterText, setFilterText] = useState('')
  // Runs only when the name changes, so a field that was cleared by hand or on closing isn't
  // filled again by the next render.
  useEffect(() => setFilterText(currentName), [currentName])
  const names = useFilteredLanguageNames(filterText)

  // Does nothing while there is no document. Failures are caught and logged here because the row
  // drops the promise, and a rejection would otherwise go unhandled.
  const choose = async (name: string) => {
    if (!doc) {
      return
    }
    try {
      // "Unknown" is an entry added to the list below, not a language to look up, so it is turned
      // into undefined instead of a code.
      const language = name === UNKNOWN_LANGUAGE ? undefined : getLanguageCode(name)
      await overrideLanguage(doc.id, { language }, { userInteraction: 'tap' })
    } catch (error) {
      logger.error('Could not change the language', { error })
    }
  }
  return (
    <TitledSheet
      sheet={SubMenu.EditLanguageSheet}
      title="Document language"
      openHeight={windowHeight - 100}
      backdrop={false}
      shadow
      onClose={() => setFilterText('')}
      belowTitle={
        <SheetCancelableThemedTextInput
          autoFocus
          selectTextOnFocus
          autoCapitalize="none"
          value={filterText}
          onChangeText={setFilterText}
          onCancel={() => setFilterText('')}
          placeholder="Find language"
          containerStyle={styles.filter}
        />
      }
    >
      <VirtualizedBottomSheetList itemHeight={ROW_HEIGHT}>
        {names.map((name) => (
          <ListItem
            key={name}
            height={ROW_HEIGHT - 1}
            aria-label={name}
            onPress={() => void choose(name)}
          >
            <SheetThemedText size={18}>{name}</SheetThemedText>
          </ListItem>
        ))}
      </VirtualizedBottomSheetList>
    </TitledSheet>
  )
}

function useFilteredLanguageNames(filterText: string): string[] {
  // Built once per mount. The array keeps its identity, so the search below runs again only when
  // the text changes.
  const allNames = useMemo(() => [...getAllLanguageNames(), UNKNOWN_LANGUAGE], [])
  return useMemo(() => FuseSearch(allNames, filterText), [allNames, filterText])
}

const styles = StyleSheet.create({
  filter: { marginTop: 12, marginHorizontal: Spacing.baseHorizontalMargin },
})
