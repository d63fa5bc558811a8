import { debounce, findLastIndex, range } from 'lodash-es'
import {
  type RefObject,
  useCallback,
  useEffect,
  useInsertionEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import { StyleSheet, View } from 'react-native'
import { DigestListItem } from '#/digest/cards/DigestListItem'
import { ListEndTikTokCard } from '#/digest/cards/endCards'
import { WebviewLoadingItem } from '#/digest/cards/WebviewLoadingItem'
import { PagerFrame } from '#/digest/pager/PagerFrame'
import { PagerPage } from '#/digest/pager/PagerPage'
import { usePageHeight, usePager } from '#/digest/pager/usePager'
import { useSnapping } from '#/digest/pager/useSnapping'
import { useMarkAsSeen } from '#/digest/useMarkAsSeen'
import { useLiveValueRef } from '#/foundations/hooks'
import {
  DatabasePoweredDocumentList,
  type DocumentListRef,
} from '#/lists/DatabasePoweredDocumentList'
import type { DigestPagerProps } from '#/lists/DocumentListContainer'
import type { ListedDocument } from '#/lists/listedDocument'
import { fetchDocumentContent } from '#/syncing/foreground/documentContent'
import { passOverTouches } from '#/ui/window/TouchGuard'

const REST_BEFORE_FETCH_MS = 200
/** By then the last card has been marked as seen, and the list has gone with it. */
const REST_AT_END_MS = 1000
const LIST_END = 'list-end'

/** The unseen items of the feed, one a screen. What is paged past has been seen. */
export function TikTokList({
  dataSource,
  isRefreshing,
  onRefresh,
  title = 'Feed',
}: DigestPagerProps) {
  const list = useRef<DocumentListRef>(null)
  const [documents, setDocuments] = useState<ListedDocument[]>([])
  const markAsSeen = useMarkAsSeen(documents)
  const hasBegunAnew = useRef(false)
  const { height, pitch, page, movedPage, putBack, turnTo, listProps } = usePager(list, {
    cards: documents,
    onScroll(place, lastPage) {
      // Nobody has turned to the first card of what has come in, nor from it.
      hasBegunAnew.current &&= place === 0
      if (!hasBegunAnew.current) {
        markAsSeen(lastPage, Math.round(place))
      }
    },
  })
  const offsets = useMemo(
    () => range(documents.length + 1).map((index) => index * pitch),
    [documents.length, pitch],
  )
  useEvenLayout(list, documents.length, pitch)
  useNewsAtEnd(documents, page, () => {
    hasBegunAnew.current = true
    passOverTouches()
    list.current?.scrollToOffset({ offset: 0, animated: false })
    onRefresh()
  })
  const snapping = useSnapping(list, offsets, { onTurn: putBack, movedPage })

  const renderItem = useCallback(
    ({ item: { id } }: { item: ListedDocument }) => (
      <PagerPage id={id}>
        <DigestListItem id={id} height={height} viewable />
      </PagerPage>
    ),
    [height],
  )
  const Footer = useCallback(
    ({ items }: { items: ListedDocument[] }) => <ListEnd items={items} onItems={setDocuments} />,
    [],
  )
  const fetchContents = useMemo(() => debounce(fetchVisibleContents, REST_BEFORE_FETCH_MS), [])

  return (
    <PagerFrame
      title={title}
      shownPage={documents[page]?.id ?? LIST_END}
      isOverDocument={page < documents.length}
      onPrevious={page > 0 ? () => turnTo(page - 1) : undefined}
      onNext={() => turnTo(page + 1)}
    >
      <DatabasePoweredDocumentList
        {...listProps}
        {...snapping}
        ref={list}
        dataSource={dataSource}
        renderItem={renderItem}
        drawDistance={pitch}
        isRefreshing={isRefreshing}
        onRefresh={onRefresh}
        onViewableItemsChanged={fetchContents}
        ListEmptyComponent={LoadingPage}
        ListFooterComponent={Footer}
        contentContainerStyle={styles.content}
      />
    </PagerFrame>
  )
}

/**
 * The list measures only the pages that it draws, and can't be told the size of the others. Left at
 * their old height when the device is turned, they would push all later pages off their offsets.
 * This comes before the list itself goes on with its first visible page.
 */
function useEvenLayout(list: RefObject<DocumentListRef | null>, count: number, pitch: number) {
  useInsertionEffect(() => {
    for (const index of range(count)) {
      const layout = list.current?.getLayout(index)
      if (layout) {
        Object.assign(layout, { y: index * pitch, height: pitch, isHeightMeasured: true })
      }
    }
  }, [list, count, pitch])
}

/** Who has come to the end isn't through with what came in above meanwhile: the digest begins anew with that. */
function useNewsAtEnd(documents: ListedDocument[], page: number, beginAnew: () => void) {
  const known = useRef(new Set<string>())
  const news = useRef(new Set<string>())
  useEffect(() => {
    const lastKnown = findLastIndex(documents, ({ id }) => known.current.has(id))
    for (const [index, { id }] of documents.entries()) {
      if (index < lastKnown && !known.current.has(id)) {
        news.current.add(id)
      }
    }
    known.current = new Set(documents.map(({ id }) => id))
  }, [documents])

  const latestBeginAnew = useLiveValueRef(beginAnew)
  useEffect(() => {
    const shown = documents[page]
    if (shown) {
      news.current.delete(shown.id)
    } else if (documents.some(({ id, firstOpenedAt }) => !firstOpenedAt && news.current.has(id))) {
      const timer = setTimeout(() => latestBeginAnew.current(), REST_AT_END_MS)
      return () => clearTimeout(timer)
    }
  }, [page, documents])
}

function fetchVisibleContents({ viewableItems }: { viewableItems: { item: ListedDocument }[] }) {
  void fetchDocumentContent(viewableItems.map(({ item }) => item.id))
}

/** The list tells only its footer which documents it holds. */
function ListEnd({
  items,
  onItems,
}: {
  items: ListedDocument[]
  onItems: (items: ListedDocument[]) => void
}) {
  // Before the list reports a place among them.
  useLayoutEffect(() => onItems(items), [items, onItems])
  return (
    <PagerPage id={LIST_END}>
      <ListEndTikTokCard height={usePageHeight()} />
    </PagerPage>
  )
}

function LoadingPage({ isFetching }: { isFetching: boolean }) {
  const height = usePageHeight()
  return isFetching ? (
    <View style={[styles.loadingPage, { height }]}>
      <WebviewLoadingItem />
    </View>
  ) : null
}

const styles = StyleSheet.create({
  content: { paddingBottom: 24 },
  loadingPage: { marginVertical: 10 },
})
