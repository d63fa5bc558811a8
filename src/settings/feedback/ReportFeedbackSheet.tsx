/*
 * Shows the sheet in which a person writes a report, and sends it. The sheets before this one
 * leave the category and area in `cmdPalette` of the global state; the title, the placeholder and
 * the choice of request are all derived from them. The form holds the text, hands it to
 * `sendReport` and closes the sheet once the server has the report. After a failure the sheet
 * stays open with its text, for another try.
 */
import { useEffect, useRef, useState } from 'react'
import { StyleSheet, TouchableOpacity, View } from 'react-native'
import { Spacing } from '#/foundations/layout/spacing'
import { SubMenu } from '#/foundations/screenEnums'
import {
  createFeedbackRequest,
  createLinearIssue,
  getFeedbackMetadata,
} from '#/settings/feedback/feedbackRequests'
import { getReportWords } from '#/settings/feedback/feedbackWords'
import { useFocusedPartialDocument } from '#/store/documentHooks'
import { FeedbackCategory } from '#/store/feedbackEnums'
import { setMobileSubmenuOpen, useMobileSubmenuOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { createToast } from '#/store/toasts'
import { SendIcon } from '#/ui/icons/icons'
import { Spinner } from '#/ui/progress/Spinner'
import { SvgIcon } from '#/ui/SvgIcon'
import { BottomSheet } from '#/ui/sheet/BottomSheet'
import { BottomSheetTopRow } from '#/ui/sheet/BottomSheetTopRow'
import { SheetThemedText } from '#/ui/text/ThemedText'
import { SheetThemedTextInput } from '#/ui/text/ThemedTextInput'
import { useTheme } from '#/ui/theming'
import { useBackPress } from '#/ui/window/useBackPress'

/**
 * Shared by the Cancel button, the back press and a report that went through.
 */
const close = () => void setMobileSubmenuOpen(SubMenu.FeedbackReport, false)

/**
 * Subscribes to the two values apart, so that other changes in `cmdPalette` draw nothing anew.
 */
function useReportWords() {
  const category = globalState(({ cmdPalette }) => cmdPalette.feedbackCategory)
  const subCategory = globalState(({ cmdPalette }) => cmdPalette.feedbackSubCategory)
  return getReportWords(category, subCategory)
}

/** Neither a drag nor a tap beside it closes it: the text would be lost. */
export function ReportFeedbackSheet() {
  const isOpen = useMobileSubmenuOpen(SubMenu.FeedbackReport)
  const { title } = useReportWords()
  useBackPress(isOpen, close)
  return (
    <BottomSheet
      isOpen={isOpen}
      label={title}
      openHeight={280}
      disablePanHandlers
      topRowComponent={
        <BottomSheetTopRow rightButtonText="Cancel" onRightButtonPress={close}>
          <SheetThemedText size={17} style={styles.title}>
            {title}
          </SheetThemedText>
        </BottomSheetTopRow>
      }
    >
      <ReportForm />
    </BottomSheet>
  )
}

/** Resolves to whether the server has the report. */
async function sendReport(text: string, docId: string | undefined): Promise<boolean> {
  // Read at the moment of sending, outside of rendering, hence `getState` and not the hook.
  const { feedbackCategory, feedbackSubCategory } = globalState.getState().cmdPalette
  // A parsing report, or one without a category, goes on below and needs a document. The others do
  // without: `docId` merely adds a link to their metadata.
  if (feedbackCategory && feedbackCategory !== FeedbackCategory.Parsing) {
    const metadata = getFeedbackMetadata(docId)
    return createFeedbackRequest(text, feedbackCategory, feedbackSubCategory, metadata)
  }
  if (docId) {
    return createLinearIssue(docId, text)
  }
  createToast({ category: 'error', content: 'Document not found!' })
  return false
}

/** Lives for one opening of the sheet, and so does its text. */
function ReportForm() {
  const theme = useTheme()
  const [doc] = useFocusedPartialDocument(['id'])
  const [input, setInput] = useState('')
  const [isSending, setIsSending] = useState(false)
  // A ref and not state, because `send` has to see the present value after its wait, not the one
  // from the render in which it began.
  const isShown = useRef(true)
  useEffect(() => {
    // React's strict mode runs the cleanup and then the effect again on the same component, so the
    // initial value alone would stay false from then on.
    isShown.current = true
    return () => {
      isShown.current = false
    }
  }, [])

  const send = async () => {
    setIsSending(true)
    // `finally` passes the answer through and brings the button back on a rejection too. While the
    // request runs, a spinner stands in place of the button, so the same text can't be sent twice.
    const isSent = await sendReport(input, doc?.id).finally(() => setIsSending(false))
    // A late answer must not close the next report.
    if (isSent && isShown.current) {
      close()
    }
  }
  return (
    <View style={styles.form}>
      <FeedbackTextArea input={input} setInput={setInput} />
      {isSending ? (
        <View style={styles.send}>
          <Spinner size={28} />
        </View>
      ) : (
        <TouchableOpacity
          role="button"
          aria-label="Send"
          disabled={!input}
          style={[
            styles.send,
            { backgroundColor: input ? theme.iconInteractive : theme.iconDisabled },
          ]}
          onPress={send}
        >
          <SvgIcon svg={SendIcon} width={20} height={20} color={theme.neutral100} />
        </TouchableOpacity>
      )}
    </View>
  )
}

/**
 * The text lives in the form, since the send button needs it too: it is disabled while the text is
 * empty.
 */
function FeedbackTextArea({ input, setInput }: { input: string; setInput(text: string): void }) {
  const { placeholder } = useReportWords()
  return (
    <SheetThemedTextInput
      multiline
      autoFocus
      placeholder={placeholder}
      value={input}
      onChangeText={setInput}
      style={styles.field}
    />
  )
}

const styles = StyleSheet.create({
  title: { fontWeight: '500' },
  form: { width: '100%', paddingHorizontal: Spacing.baseHorizontalMargin },
  field: { height: 160, paddingHorizontal: 0, backgroundColor: 'transparent' },
  send: {
    width: 36,
    height: 36,
    borderRadius: 18,
    alignSelf: 'flex-end',
    alignItems: 'center',
    justifyContent: 'center',
  },
})
