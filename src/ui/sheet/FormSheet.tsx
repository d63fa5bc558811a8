/*
 * Builds a sheet of text inputs on TitledSheet and holds what the person changed apart from the
 * initial texts. The accept button and the submit key of a single-line field run the same check,
 * which ends in an alert or in closing the sheet and handing over the texts. The edits are dropped
 * when TitledSheet reports a close, so the next opening starts from the initial texts.
 */
import { Fragment, useState } from 'react'
import { StyleSheet, type TextInputProps } from 'react-native'
import type { SubMenu } from '#/foundations/screenEnums'
import { showAlert } from '#/platform/alerts'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { TitledSheet } from '#/ui/sheet/TitledSheet'
import { TextInputFromEnd } from '#/ui/text/TextInputFromEnd'
import { SheetThemedText } from '#/ui/text/ThemedText'

/**
 * These props are spread after the sheet's own, so a field that brings its own `value` or
 * `onChangeText` replaces the tracking of its edits.
 */
interface FormField<Name extends string> extends TextInputProps {
  name: Name
  label?: string
}

interface FormSheetProps<Name extends string> {
  sheet: SubMenu
  title: string
  openHeight: number
  acceptText?: string
  fields: FormField<Name>[]
  /** What the fields hold until the person changes them. */
  initialTexts: Record<Name, string>
  /** Tells why the texts can't be taken. */
  findMistake: (texts: Record<Name, string>) => string | undefined
  /** Comes after the sheet has closed. */
  onAccept: (texts: Record<Name, string>) => void
}

/** A sheet of text fields. What was typed but not accepted is gone when it closes. */
export function FormSheet<Name extends string>({
  sheet,
  title,
  openHeight,
  acceptText = 'Done',
  fields,
  initialTexts,
  findMistake,
  onAccept,
}: FormSheetProps<Name>) {
  // Has an entry just for a field that was changed. With initial texts "A" and "B" and the first
  // changed to "C", `texts` holds "C" and "B". A field that was emptied stays empty, because an
  // empty string still overrides the initial one.
  const [edits, setEdits] = useState<Partial<Record<Name, string>>>({})
  const texts = { ...initialTexts, ...edits }
  // Compares the texts, not the presence of edits: a letter typed and deleted again leaves the
  // sheet unedited, and it can be dragged again.
  const isEdited = fields.some(({ name }) => texts[name] !== initialTexts[name])

  const close = () => void setMobileSubmenuOpen(sheet, false)
  const accept = () => {
    const mistake = findMistake(texts)
    // An empty string counts as no mistake. After the alert the sheet is still open with its
    // edits.
    if (mistake) {
      showAlert(mistake, '', [{ text: 'Ok' }])
      return
    }
    close()
    // `texts` belongs to this render, so clearing the edits on close doesn't change what is handed
    // over.
    onAccept(texts)
  }
  return (
    <TitledSheet
      sheet={sheet}
      title={title}
      openHeight={openHeight}
      leftButtonText="Cancel"
      onLeftButtonPress={close}
      rightButtonText={acceptText}
      onRightButtonPress={accept}
      onClose={() => setEdits({})}
      holdsTyped={isEdited}
      // A touch that slips is still one on the button.
      disablePanHandlers={isEdited}
    >
      {fields.map(({ name, label, style, ...inputProps }, index) => (
        <Fragment key={name}>
          {label ? (
            <SheetThemedText secondary size={15} style={styles.label}>
              {label}
            </SheetThemedText>
          ) : null}
          <TextInputFromEnd
            autoFocus={index === 0}
            aria-label={label ?? title}
            value={texts[name]}
            onChangeText={(text) => setEdits((old) => ({ ...old, [name]: text }))}
            onSubmitEditing={inputProps.multiline ? undefined : accept}
            {...inputProps}
            style={[styles.field, !label && styles.unlabelled, style]}
          />
        </Fragment>
      ))}
    </TitledSheet>
  )
}

const styles = StyleSheet.create({
  label: { marginTop: 16, marginBottom: 8 },
  field: { fontSize: 17, minHeight: 30 },
  unlabelled: { marginTop: 16 },
})
