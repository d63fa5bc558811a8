/*
 * Turns links that open the app, or reach it while it runs, into actions and navigation. Both the
 * start link and later ones go through `follow`: `readLink` makes a request of the link,
 * `runLinkAction` does the work and answers with a place or nothing, and `goTo` moves there. The
 * work is kept apart from the moving so that an unmount in between can still cancel the move. An
 * `AbortController` made per mount carries that news, while `lastStartLink` outlives the mount in
 * the module.
 */
import { useNavigation } from '@react-navigation/native'
import { useEffect, useMemo } from 'react'
import { type LinkRequest, readLink, showNewFeed, showView } from '#/app/links/readLink'
import { createDocumentFromUrl, getFaqDocument } from '#/documents/create/createDocumentFromUrl'
import { addFeed } from '#/documents/feeds/feeds'
import { addBundle } from '#/documents/filteredViews'
import { FAQ_DOC_URL } from '#/foundations/build/appConstants'
import { delay } from '#/foundations/delay'
import { useLiveValueRef } from '#/foundations/hooks'
import { makeLogger } from '#/foundations/logger'
import { useShowInTab } from '#/lists/tabs/useShowInTab'
import { showAlert } from '#/platform/alerts'
import { getStartLink, onIncomingLink } from '#/platform/links'
import type { StartLink } from '#/platform/links/types'
import { useDocumentNavigationWithoutNavigator } from '#/reading/opening/documentNavigation'
import { setDidNavigateFromExternalApp } from '#/reading/opening/openDocumentState'
import { useClearWay } from '#/reading/opening/useClearWay'
import { globalState } from '#/store/state/globalState'
import { createToast } from '#/store/toasts'
import { background } from '#/syncing/gates/background'
import { openUrl } from '#/ui/openUrl'

const logger = makeLogger('deepLinks')

/** The app may still be on its way to the front. */
const PAUSE_BEFORE_ACTION_MS = 100

/** A screen that takes the place of the first, or of another account's, finds it again. */
let lastStartLink: StartLink | null = null

/** Does what links from outside ask for, as long as somebody is signed in. */
export function useLinks(): void {
  const navigation = useNavigation()
  const { navigateToDocById } = useDocumentNavigationWithoutNavigator(useWayBackToTabs())
  const showInTab = useShowInTab()
  const clearWay = useClearWay()

  // Read through `.current` at the moment of moving, because the effect below is set up once and
  // would otherwise keep the navigation functions of the first render. Requests of other kinds
  // fall through without effect.
  const goTo = useLiveValueRef(async (request: LinkRequest) => {
    if (request.kind === 'read') {
      clearWay('document')
      // Awaited so that the flag is set before the document opens; LoggedInRootContainer reacts to
      // it by polling for new state.
      await setDidNavigateFromExternalApp(true)
      await navigateToDocById(request.documentId)
    } else if (request.kind === 'show') {
      showInTab(request.route)
    } else if (request.kind === 'discover') {
      clearWay()
      navigation.navigate('LoggedInRootContainer', { screen: 'DiscoverMarlowickItems' })
    }
  })

  useEffect(() => {
    const ending = new AbortController()
    const follow = async (link: string) => {
      const request = readLink(link)
      if (!request) {
        // Links that ask for nothing known here are dropped silently, without a toast.
        return
      }
      try {
        await delay(PAUSE_BEFORE_ACTION_MS)
        const place = await runLinkAction(request, ending.signal)
        // An action such as saving runs to its end even after an unmount; just the move that would
        // follow is dropped.
        if (place && !ending.signal.aborted) {
          await goTo.current(place)
        }
      } catch (error) {
        logger.error('error handling deeplink', { error: String(error) })
        createToast({ content: "That link didn't work", category: 'error' })
      }
    }

    void getStartLink().then((link) => {
      // Compared by object identity, not by URL: a start link counts as handled as long as
      // `getStartLink` answers with the same object.
      const isNew = link !== lastStartLink
      // Noted before the link is followed, so that a second mount during the pause or the action
      // does not follow it again.
      lastStartLink = link
      return link && isNew ? follow(link.url) : undefined
    })
    const stopListening = onIncomingLink(follow)
    return () => {
      ending.abort()
      stopListening()
    }
  }, [])
}

/** A link may come while a screen shows that no document can lie over, however it was reached. */
function useWayBackToTabs() {
  const navigation = useNavigation()
  // Memoised so that the object keeps its identity as long as `navigation` does. With `pop`, a
  // tabs screen already in the stack is returned to instead of a second one being pushed on top.
  return useMemo(
    () => ({
      canGoBack: () => true,
      goBack: () =>
        navigation.navigate('LoggedInRootContainer', {
          screen: 'LoggedInRootContainerTabs',
          pop: true,
        }),
    }),
    [navigation],
  )
}

/** Answers where to go then; the actions tell of their own failures. */
async function runLinkAction(
  request: LinkRequest,
  signal: AbortSignal,
): Promise<LinkRequest | undefined> {
  switch (request.kind) {
    case 'save': {
      const documentId = await createDocumentFromUrl({ url: request.url })
      // A saved page comes back as a request to read it: `save` with a URL becomes `{ kind:
      // 'read', documentId }`, which `goTo` then opens. Without an id there is nowhere to go.
      return documentId ? { kind: 'read', documentId } : undefined
    }
    case 'subscribe': {
      await waitForLibrary(signal)
      // `waitForLibrary` also resolves on abort, so the signal has to be asked before anything is
      // added.
      return signal.aborted ? undefined : subscribe(request)
    }
    case 'openFaq': {
      await waitForLibrary(signal)
      const faq = await getFaqDocument()
      // Without a document the FAQ opens by its URL, and `undefined` keeps `goTo` from moving as
      // well.
      if (!faq) {
        await openUrl(FAQ_DOC_URL)
      }
      return faq ? { kind: 'read', documentId: faq.id } : undefined
    }
    case 'addBundle': {
      const bundle = await addBundle(request.id)
      return bundle?.filterViewId ? showView(bundle.filterViewId, bundle.publicName) : undefined
    }
    default:
      // The remaining kinds are places already and go to `goTo` unchanged.
      return request
  }
}

async function subscribe({
  url,
  isFeedLink,
}: Extract<LinkRequest, { kind: 'subscribe' }>): Promise<LinkRequest | undefined> {
  if (isFeedLink) {
    // Taken before `addFeed`, since afterwards the new feed could be among them and would pass for
    // an old one. If there are no feeds yet, the feed counts as new and the alert shows.
    const { rssFeeds } = globalState.getState().persistent
    const feedId = await addFeed({ url }, { userInteraction: 'unknown' })
    // Of a feed that was there before, a toast has told.
    if (!rssFeeds?.[feedId]) {
      showAlert('Successfully subscribed')
    }
    return undefined
  }
  const toastContent = 'Successfully subscribed.'
  const feedId = await addFeed({ url }, { userInteraction: 'unknown', toastContent })
  // Awaited, so the move to the new feed comes after the poll.
  await background.pollLatestState(10)
  return showNewFeed(feedId)
}

/** What is written before it has loaded would be lost. */
const waitForLibrary = (signal: AbortSignal): Promise<void> =>
  new Promise((resolve) => {
    const isLoaded = () => globalState.getState().persistentStateLoaded
    // An already aborted signal fires no further `abort` event, so without this check the promise
    // would stay pending until the library loads.
    if (isLoaded() || signal.aborted) {
      resolve()
      return
    }
    // Loading or abort, whichever comes first, ends the wait. It resolves in both cases and never
    // rejects, and a second `resolve` has no effect.
    const end = () => {
      stop()
      resolve()
    }
    const stop = globalState.subscribe(isLoaded, end)
    signal.addEventListener('abort', end)
  })
