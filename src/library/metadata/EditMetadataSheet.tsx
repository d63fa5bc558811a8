/*
 * Edits title, author, summary and reading progress of a document in one sheet. What the user
 * touches is kept as a partial set of edits and laid over the document's own metadata for display;
 * `getMetadataChanges` then works out what is worth storing, or undefined if nothing is. That one
 * result decides whether Save looks active, whether the sheet holds typed text and whether saving
 * does anything. The language is not among the edits: it has a sheet of its own, which is opened
 * after a save.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { Pressable, ScrollView, StyleSheet, type TextInput, View } from 'react-native'
import { overrideDocProps } from '#/documents/overrides'
import {
  getDocumentLanguage,
  getReadingPositionInfo,
} from '#/foundations/documents/documentAccessors'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import { getLanguageName } from '#/foundations/text/languageNames'
import {
  getMetadata,
  getMetadataChanges,
  getNextProgress,
  type Metadata,
} from '#/library/metadata/metadataChanges'
import { type EditedDocument, useEditedDocument } from '#/library/metadata/useEditedDocument'
import { setMobileSubmenuOpen, useMobileSubmenuOpen } from '#/store/sheets'
import { TitledSheet } from '#/ui/sheet/TitledSheet'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { SheetThemedTextInput } from '#/ui/text/ThemedTextInput'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'
import { useKeyboardHeight } from '#/ui/window/useKeyboardHeight'
import { useWindowHeight } from '#/ui/window/useWindowHeight'

const logger = makeLogger('EditMetadataSheet')

/** In the browser too, a field is as tall as its text. */
const FOLLOWS_TEXT = { fieldSizing: 'content' } as object

/**
 * Serves both Cancel and a save. It leaves the edits alone; they are dropped at the next opening.
 */
const close = () => void setMobileSubmenuOpen(SubMenu.EditMetadata, false)

/** Corrects what is known of a document. */
export function EditMetadataSheet() {
  const doc = useEditedDocument(SubMenu.EditMetadata)
  // Splitting the component here lets the inner one call its hooks with a document that is surely
  // there.
  return doc ? <SheetOfDocument doc={doc} /> : null
}

function SheetOfDocument({ doc }: { doc: EditedDocument }) {
  const styles = useStyleWithTheme(makeStyles)
  const height = useWindowHeight() - 100
  const keyboardHeight = useKeyboardHeight()
  const isOpen = useMobileSubmenuOpen(SubMenu.EditMetadata)
  // Holds only the fields that were touched. The others keep showing the document's values, even
  // if these change while the sheet is open.
  const [edits, setEdits] = useState<Partial<Metadata>>({})
  // biome-ignore lint/correctness/useExhaustiveDependencies(doc.id): edits are those of one document
  useEffect(() => {
    // Clears on opening rather than on closing, so the old values don't flash back while the sheet
    // goes away. A change of document clears as well, or text typed for one would be stored on
    // another.
    if (isOpen) {
      setEdits({})
    }
  }, [isOpen, doc.id])
  // Merges into the latest state, so two edits made before a render both survive. The progress
  // button comes through here too: a document at 37 goes to 0, and from 0 to 100.
  const edit = (changes: Partial<Metadata>) => setEdits((old) => ({ ...old, ...changes }))
  // The order matters: edits come last and win over the document.
  const edited = { ...getMetadata(doc), ...edits }
  // Undefined also when a text was typed back to what it was, so a touched field alone doesn't
  // count as a change.
  const changes = getMetadataChanges(doc, edits)

  // Without changes it returns before closing, so pressing the dimmed Save leaves the sheet open.
  const save = async () => {
    if (!changes) {
      return
    }
    // Closes without waiting for the store. A failure after this point is only logged, since the
    // sheet is already on its way out.
    close()
    try {
      await overrideDocProps(doc.id, changes, { userInteraction: 'keypress' })
    } catch (error) {
      logger.error('Could not save the metadata', { error })
    }
  }
  return (
    <TitledSheet
      sheet={SubMenu.EditMetadata}
      title="Edit metadata"
      openHeight={height}
      disablePanHandlers
      holdsTyped={Boolean(changes)}
      leftButtonText="Cancel"
      onLeftButtonPress={close}
      rightButtonText="   Save"
      rightButtonTextStyle={{ opacity: changes ? 1 : 0.5 }}
      onRightButtonPress={() => void save()}
    >
      <ScrollView
        keyboardShouldPersistTaps="handled"
        style={{ height }}
        contentContainerStyle={{ paddingBottom: 100 + keyboardHeight }}
      >
        <MetadataTextInput
          title="Title"
          value={edited.title}
          onChangeText={(title) => edit({ title })}
        />
        <MetadataTextInput
          title="Author"
          value={edited.author}
          onChangeText={(author) => edit({ author })}
        />
        <MetadataTextInput
          title="Summary"
          value={edited.summary}
          onChangeText={(summary) => edit({ summary })}
        />
        <Field
          title="Reading progress"
          action={
            <Pressable
              role="button"
              hitSlop={10}
              onPress={() => edit({ docProgress: getNextProgress(edited.docProgress) })}
            >
              <SheetThemedText size={15} style={styles.action}>
                {edited.docProgress > 0 ? 'Reset' : 'Mark read'}
              </SheetThemedText>
            </Pressable>
          }
        >
          <SheetThemedText size={17} style={styles.text}>
            {getReadingPositionInfo(doc, edited.docProgress)}
          </SheetThemedText>
        </Field>
        <Pressable
          role="button"
          aria-label="Language"
          onPress={() => {
            // The other sheet takes this one's place, and nothing typed is to be lost.
            void save()
            // `save` runs up to its `await` before this line, so this sheet's closing is requested
            // before the other's opening. In the reverse order the closing would come last.
            void setMobileSubmenuOpen(SubMenu.EditLanguageSheet, true)
          }}
        >
          <Field title="Language">
            <SheetThemedText size={17} style={styles.text}>
              {getLanguageName(getDocumentLanguage(doc))}
            </SheetThemedText>
          </Field>
        </Pressable>
      </ScrollView>
    </TitledSheet>
  )
}

/**
 * Common frame of the text inputs, the progress and the language: the title with an optional
 * action at the opposite end of its row, and the content below.
 */
function Field({
  title,
  action,
  children,
}: {
  title: string
  action?: ReactNode
  children: ReactNode
}) {
  const styles = useStyleWithTheme(makeStyles)
  return (
    <View style={styles.field}>
      <View style={styles.fieldTop}>
        <SheetThemedText secondary size={15}>
          {title}
        </SheetThemedText>
        {action}
      </View>
      {children}
    </View>
  )
}

interface MetadataTextInputProps {
  title: string
  value: string
  onChangeText: (text: string) => void
}

/** Takes touches only while it is being edited, so that a drag over it scrolls the page. */
function MetadataTextInput({ title, value, onChangeText }: MetadataTextInputProps) {
  const styles = useStyleWithTheme(makeStyles)
  const input = useRef<TextInput>(null)
  const [isEditing, setIsEditing] = useState(false)
  return (
    <Pressable
      onPress={() => {
        setIsEditing(true)
        input.current?.focus()
      }}
    >
      <Field title={title}>
        <View style={{ pointerEvents: isEditing ? 'auto' : 'none' }}>
          <SheetThemedTextInput
            ref={input}
            multiline
            aria-label={title}
            value={value}
            onChangeText={onChangeText}
            onBlur={() => setIsEditing(false)}
            // A touch that only wakes the field doesn't tell where to write.
            selection={isEditing ? undefined : { start: value.length, end: value.length }}
            style={[styles.input, FOLLOWS_TEXT]}
          />
        </View>
      </Field>
    </Pressable>
  )
}

/**
 * `text` and `input` share a line height of 24, and the input's font size of 17 matches the size
 * given to the plain texts, so editable and fixed values look alike.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    field: {
      paddingVertical: 12,
      borderBottomWidth: 1,
      borderBottomColor: theme.borderSecondaryAlpha,
    },
    fieldTop: { flexDirection: 'row', justifyContent: 'space-between', marginBottom: 4 },
    action: { color: theme.textInteractive, fontWeight: '500' },
    text: { lineHeight: 24 },
    input: { padding: 0, backgroundColor: 'transparent', fontSize: 17, lineHeight: 24 },
  })
