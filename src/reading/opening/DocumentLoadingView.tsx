/*
 * Decides why a document can't be shown yet and covers the text with a matching notice. A pure
 * function picks the notice from the document's statuses and a few facts that the view remembers:
 * whether the document was seen, time has passed, the server has answered or an attempt has
 * failed. The view evaluates it twice per render, first to notice a failure and then with the
 * memory of earlier ones. It also asks the server for news while the document is queued or
 * unreadable.
 */
import { type ReactNode, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { markDocumentAsOpened } from '#/documents/documentActions'
import { togglePDFHtmlViewForDocument } from '#/documents/reading/pdfView'
import {
  ContentParsingStatus,
  ContentRequestLoadingStatus,
} from '#/foundations/documents/documentEnums'
import { isFirstClassDocument } from '#/foundations/documents/documentPredicates'
import type { DocumentWithTransientData } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import type { ChaptersStatus } from '#/reading/chunks/useTextChunkMap'
import { canOpenPage } from '#/reading/panels/sharing/documentShare'
import { useIsPDFViewAsHTML, usePartialDocument } from '#/store/documentHooks'
import { openFeedbackSubMenu } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { background } from '#/syncing/gates/background'
import { openUrl } from '#/ui/openUrl'
import { BottomSheetActionButton } from '#/ui/sheet/BottomSheetActionButton'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'

const logger = makeLogger('DocumentLoadingView')

/** After this long, the reader is told what isn't there, or is in the server's queue. */
const PATIENCE_MS = 5000
/**
 * How much polling is asked for while the document waits for its turn; an unreadable one asks with
 * 1.
 */
const POLLS_FOR_TURN = 40

type LoadingDocument = Pick<DocumentWithTransientData, 'transientData' | 'category' | 'url'>

/** Why a document doesn't show: 'empty' covers the unfinished page, 'nothing' leaves it visible. */
export type LoadingNotice =
  'empty' | 'nothing' | 'not-found' | 'retrying' | 'first-save' | 'unreadable'

/**
 * The order of the checks is the rule: failures come first, then the state of parsing, then what
 * is still loading, and last the content itself.
 */
export function getLoadingNotice({
  doc,
  wasSeen,
  hasWaited,
  wasAnswered,
  hasContent,
  chaptersStatus,
  hasFailed = false,
}: {
  doc: LoadingDocument | null
  /** The document was there before; then it has been deleted. */
  wasSeen: boolean
  hasWaited: boolean
  /** The server has said at least once how far the content is. */
  wasAnswered: boolean
  hasContent: boolean
  chaptersStatus: ChaptersStatus
  /** It is being tried again, and the notice of that stays meanwhile. */
  hasFailed?: boolean
}): LoadingNotice {
  if (!doc) {
    // A missing document is covered silently until the patience runs out. One that was there
    // before stays silent after that too, since it isn't a case of not being found.
    return hasWaited && !wasSeen ? 'not-found' : 'empty'
  }
  // Replaces a quiet waiting state by the notice of the retry, which would otherwise vanish as
  // soon as the next attempt starts.
  const whileWaiting = (notice: LoadingNotice) => (hasFailed ? 'retrying' : notice)
  const { contentRequestLoadingStatus, contentParsingStatus } = doc.transientData
  if (
    contentRequestLoadingStatus === ContentRequestLoadingStatus.Failed ||
    chaptersStatus === 'failed' ||
    !isFirstClassDocument(doc as DocumentWithTransientData)
  ) {
    return 'retrying'
  }
  if (contentParsingStatus === ContentParsingStatus.ServerTaskNotStartedYet) {
    // Time alone doesn't prove that the document is queued: the answer may still be on its way.
    // Both the wait and an answer are needed before the reader is told so.
    return hasWaited && wasAnswered ? 'first-save' : whileWaiting('empty')
  }
  if (contentParsingStatus === ContentParsingStatus.Pending) {
    return 'first-save'
  }
  if (
    contentRequestLoadingStatus !== ContentRequestLoadingStatus.Loaded ||
    chaptersStatus === 'loading'
  ) {
    // Parsing is past the queue here, but the content or its chapters are still coming, so the
    // page stays visible.
    return whileWaiting('nothing')
  }
  // By now everything has arrived, so an absent text won't come by waiting and counts as a failed
  // parse.
  return contentParsingStatus === ContentParsingStatus.Failed || !hasContent
    ? 'unreadable'
    : whileWaiting('nothing')
}

/** Covers the text while it isn't there, and says why. */
export function DocumentLoadingView({
  docId,
  hasContent,
  chaptersStatus,
}: {
  docId: string
  hasContent: boolean
  chaptersStatus: ChaptersStatus
}) {
  const styles = useStyleWithTheme(makeStyles)
  const [doc] = usePartialDocument(docId, ['transientData', 'category', 'url', 'parsed_doc_id'])
  const isPdfAsText = useIsPDFViewAsHTML(docId)
  // These three go from false to true and never back while the view is mounted.
  const [wasSeen, setWasSeen] = useState(false)
  const [hasWaited, setHasWaited] = useState(false)
  const [wasAnswered, setWasAnswered] = useState(false)
  const isFound = doc !== null
  useEffect(() => {
    if (isFound) {
      setWasSeen(true)
    }
  }, [isFound])
  const requestStatus = doc?.transientData.contentRequestLoadingStatus
  useEffect(() => {
    // It is asked for again and again while the server is at it.
    if (requestStatus === ContentRequestLoadingStatus.Loaded) {
      // Remembered, because the status leaves "loaded" with the next request, and the notice would
      // otherwise change with each round.
      setWasAnswered(true)
    }
  }, [requestStatus])
  useEffect(() => {
    // Counts from mounting and isn't started again by a new status. The cleanup keeps it from
    // firing after the view has gone.
    const timer = setTimeout(() => setHasWaited(true), PATIENCE_MS)
    return () => clearTimeout(timer)
  }, [])

  // There is nothing to ask for before its turn, which may come late in a long list.
  const isInQueue = globalState(({ isOnline }) => isOnline) && doc !== null && !doc.parsed_doc_id
  useEffect(() => {
    // Going offline ends this state and coming back renews it, so the document is then marked and
    // polled for once more.
    if (isInQueue) {
      // What was opened is next.
      Promise.all([markDocumentAsOpened(docId), background.pollLatestState(POLLS_FOR_TURN)]).catch(
        (error) => {
          logger.error('Could not ask for a turn', { error: String(error) })
        },
      )
    }
  }, [isInQueue, docId])
  // A document without `parsed_doc_id` counts as answered while online: that it is in the queue is
  // known without a reply about its content.
  const state = {
    ...{ doc, wasSeen, hasWaited, hasContent, chaptersStatus },
    wasAnswered: wasAnswered || isInQueue,
  }
  // Asked without `hasFailed`, so that this tells of a failure happening now. With it, an earlier
  // failure would be taken for a new one.
  const isFailing = getLoadingNotice(state) === 'retrying'
  const [hasFailed, setHasFailed] = useState(false)
  useEffect(() => {
    if (isFailing) {
      // Stays set for as long as the view is mounted, so the notice doesn't flicker between
      // attempts.
      setHasFailed(true)
    }
  }, [isFailing])
  const notice = getLoadingNotice({ ...state, hasFailed })
  const isUnreadable = notice === 'unreadable'
  useEffect(() => {
    // Asks once each time the document turns unreadable, not on every render.
    if (isUnreadable) {
      // The server may have it by now: where a site was away, it tries again later.
      void background.pollLatestState(1)
    }
  }, [isUnreadable])
  // Comes after the hooks, so timers and polling go on while the page is left visible.
  if (notice === 'nothing') {
    return null
  }
  // An empty cover lies at a `zIndex` of 1, a notice with words at 3. The address is passed on
  // only if the page can be opened.
  return (
    <View style={[styles.panel, notice !== 'empty' && styles.overCover]}>
      {drawNotice(notice, canOpenPage(doc) ? doc.url : undefined)}
      {/* A PDF whose text doesn't come still has its pages. */}
      {isPdfAsText && notice !== 'empty' ? (
        <BottomSheetActionButton
          text="View as PDF"
          onPress={() => void togglePDFHtmlViewForDocument(docId, false, 'tap')}
        />
      ) : null}
    </View>
  )
}

/**
 * For "empty" the default branch gives null, and the bare panel does the covering.
 */
function drawNotice(notice: LoadingNotice, url: string | undefined): ReactNode {
  switch (notice) {
    case 'not-found':
      return (
        <Notice
          header="Document not found"
          texts={[
            "Either this document hasn't quite loaded yet, or you might have previously deleted it.",
            'Any issues? Report feedback here',
          ]}
          action={
            <BottomSheetActionButton
              text="Support and feedback"
              onPress={() => void openFeedbackSubMenu()}
            />
          }
        />
      )
    case 'retrying':
      return (
        <Notice
          header="Uh oh!"
          texts={["We failed to load the document. Hold on, we're trying again..."]}
        />
      )
    case 'first-save':
      return (
        <Notice
          header="First Save!"
          texts={[
            'Your document is taking longer than usual to parse into clean, distraction-free HTML... Please feel free to close this tab or document while the server catches up.',
          ]}
        />
      )
    // Without an address there is no button, just the text.
    case 'unreadable':
      return (
        <Notice
          header="Uh oh!"
          texts={[
            "Uh oh! We failed to parse this document. Sorry about that. We've been alerted but you can view the original in the meantime.",
          ]}
          action={
            url ? (
              <BottomSheetActionButton
                text="View original article"
                onPress={() => void openUrl(url)}
              />
            ) : null
          }
        />
      )
    default:
      return null
  }
}

/**
 * The texts serve as keys too, so no two within one notice may be alike.
 */
function Notice({
  header,
  texts,
  action,
}: {
  header: string
  texts: string[]
  action?: ReactNode
}) {
  const styles = useStyleWithTheme(makeStyles)
  return (
    <>
      <ThemedText role="heading" style={styles.header}>
        {header}
      </ThemedText>
      {texts.map((text) => (
        <ThemedText key={text} style={styles.text}>
          {text}
        </ThemedText>
      ))}
      {action ? <View style={styles.action}>{action}</View> : null}
    </>
  )
}

/**
 * The panel fills its parent and has an opaque task: its background is what hides the unfinished
 * text.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    panel: {
      ...StyleSheet.absoluteFill,
      zIndex: 1,
      alignItems: 'center',
      justifyContent: 'center',
      paddingHorizontal: 24,
      backgroundColor: theme.ombrelBackground,
    },
    overCover: { zIndex: 3 },
    header: { fontSize: 24 },
    text: { marginTop: 10, textAlign: 'center' },
    action: { height: 80, marginTop: 10, justifyContent: 'center' },
  })
