/*
 * Looks at the clipboard once the client state has loaded and again on each return to the active
 * app state, then shows a card that offers to save the address found. The hook hands the address
 * to the component, which keeps it beside a visibility flag and mounts the card while that flag is
 * true. Add starts the creation of the document and lets the card slide away, after which the
 * popup clears the flag; Close clears it at once. Which address is worth an offer is decided in
 * findUrlToOffer.
 */
import { useEffect, useRef, useState } from 'react'
import { StyleSheet, TouchableOpacity, useWindowDimensions, View } from 'react-native'
import { createDocumentFromUrl } from '#/documents/create/createDocumentFromUrl'
import { makeLogger } from '#/foundations/logger'
import { getDomainToShow } from '#/foundations/text/getDomainToShow'
import { findUrlToOffer } from '#/lists/clipboard/findUrlToOffer'
import { SwipeablePopup, type SwipeablePopupHandle } from '#/lists/clipboard/SwipeablePopup'
import { getAppState, onAppStateChange } from '#/platform/appState'
import { globalState } from '#/store/state/globalState'
import { useSafeAreaInsets } from '#/store/window/safeAreaInsets'
import { CloseIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'

const logger = makeLogger('SaveUrlFromClipboard')
const MARGIN = 10

/** Whoever copied an address elsewhere and comes to the app may want to save it. */
export function SaveUrlFromClipboard() {
  const [url, setUrl] = useState('')
  const [isVisible, setIsVisible] = useState(false)
  // An address found while a card is still up replaces the text in that same card.
  useChecksOnReturn((offeredUrl) => {
    setUrl(offeredUrl)
    setIsVisible(true)
  })
  return isVisible ? <Offer url={url} setIsVisible={setIsVisible} /> : null
}

/**
 * The effect runs again only when clientStateLoaded changes, so it keeps the callback of an
 * earlier render. That callback must therefore do no more than call state setters, which stay the
 * same between renders.
 */
function useChecksOnReturn(onUrlFound: (url: string) => void): void {
  const clientStateLoaded = globalState((state) => state.clientStateLoaded)
  // biome-ignore lint/correctness/useExhaustiveDependencies(onUrlFound): it only sets a state
  useEffect(() => {
    if (!clientStateLoaded) {
      return
    }
    const check = async () => {
      try {
        const url = await findUrlToOffer()
        if (url) {
          onUrlFound(url)
        }
      } catch (error) {
        // The next return looks again.
        logger.warn('Could not look at the clipboard', { error: String(error) })
      }
    }
    // The previous state is remembered so that only a change into active starts a look: going from
    // background over inactive to active gives one look, at the last step.
    let previousState = getAppState()
    void check()
    // The result is handed to React as the cleanup of the effect.
    return onAppStateChange((state) => {
      if (state === 'active' && previousState !== 'active') {
        void check()
      }
      previousState = state
    })
  }, [clientStateLoaded])
}

function Offer({ url, setIsVisible }: { url: string; setIsVisible: (isVisible: boolean) => void }) {
  const styles = useStyleWithTheme(makeStyles)
  const { iconSecondary } = useTheme()
  const { width } = useWindowDimensions()
  const { top } = useSafeAreaInsets()
  const popup = useRef<SwipeablePopupHandle>(null)
  const save = () => {
    // Not awaited, so the card leaves without waiting for the document.
    void createDocumentFromUrl({ url })
    popup.current?.hideModal()
  }
  // The card is as wide as the window less both margins, 370 for a window of 390. It sits 20 below
  // the larger of 16 and the top inset, so an inset of 47 puts it at 67 and no inset at 36.
  return (
    <SwipeablePopup
      ref={popup}
      visible
      setVisible={setIsVisible}
      style={[styles.card, { width: width - 2 * MARGIN, top: Math.max(16, top) + 20 }]}
    >
      <View style={styles.texts}>
        <ThemedText numberOfLines={1} style={styles.question}>
          Add copied URL to Library?
        </ThemedText>
        <ThemedText secondary numberOfLines={1} style={styles.host}>
          {getDomainToShow(url)}
        </ThemedText>
      </View>
      <TouchableOpacity role="button" style={styles.addButton} onPress={save}>
        <ThemedText style={styles.addText}>Add</ThemedText>
      </TouchableOpacity>
      <TouchableOpacity
        role="button"
        aria-label="Close"
        style={styles.closeButton}
        onPress={() => setIsVisible(false)}
      >
        <SvgIcon svg={CloseIcon} color={iconSecondary} width={22} height={22} />
      </TouchableOpacity>
    </SwipeablePopup>
  )
}

const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    card: {
      position: 'absolute',
      // Over an open document, beneath sheets.
      zIndex: 150,
      left: MARGIN,
      height: 64,
      flexDirection: 'row',
      alignItems: 'center',
      paddingLeft: 16,
      paddingRight: 8,
      borderRadius: 10,
      backgroundColor: theme.currentlyReadingBackground,
      ...theme.shadow300,
      elevation: 5,
    },
    texts: { flex: 1, marginRight: 12 },
    question: { fontSize: 15, fontWeight: '600' },
    host: { fontSize: 15 },
    addButton: {
      paddingHorizontal: 16,
      paddingVertical: 7,
      borderRadius: 20,
      backgroundColor: theme.bgInteractive,
    },
    addText: { color: theme.textInverse, fontSize: 15, fontWeight: '500' },
    closeButton: {
      width: 40,
      height: 40,
      borderRadius: 20,
      alignItems: 'center',
      justifyContent: 'center',
    },
  })
