/*
 * Runs a two-page sheet that takes a folder name, then a choice of feeds, and creates the folder
 * from both. The state sits in the one component, so the name and the chosen feeds outlive the
 * change of page, which isChoosing decides. The right button and the keyboard's submit both go
 * through goOn, which closes the sheet, turns the page or starts create, depending on how far the
 * person has come. A successful create opens the new folder's list and then closes the sheet, and
 * closing resets the fields.
 */
import { useNavigation } from '@react-navigation/native'
import { xor } from 'lodash-es'
import { useRef, useState } from 'react'
import { View } from 'react-native'
import { createRssFolder } from '#/documents/feeds/feedFolders'
import { getView } from '#/documents/stateGetters'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import { FeedForFolderItem } from '#/library/feeds/FeedForFolderItem'
import { MARKABLE_ITEM_HEIGHT } from '#/library/feeds/MarkableItem'
import { useMatchingFeeds } from '#/library/feeds/useMatchingFeeds'
import { FilteredViewScreen } from '#/store/lists/sortRules'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { createToast } from '#/store/toasts'
import { inTab } from '#/ui/routes'
import { TitledSheet } from '#/ui/sheet/TitledSheet'
import { VirtualizedBottomSheetList } from '#/ui/sheet/VirtualizedBottomSheetList'
import { SearchBar } from '#/ui/text/SearchBar'
import { SheetThemedTextInput } from '#/ui/text/ThemedTextInput'
import { passOverTouches } from '#/ui/window/TouchGuard'
import { useWindowHeight } from '#/ui/window/useWindowHeight'

const logger = makeLogger('AddFeedFolderSheet')
const BY_CLICK = { userInteraction: 'click' }

const close = () => void setMobileSubmenuOpen(SubMenu.AddFeedFolder, false)

/** Names a new folder, then fills it with feeds. */
export function AddFeedFolderSheet() {
  const navigation = useNavigation()
  const windowHeight = useWindowHeight()
  const [name, setName] = useState('')
  const [isChoosing, setIsChoosing] = useState(false)
  // Pressing a row toggles its id with xor: ['a', 'b'] pressed on 'b' becomes ['a'], and pressed
  // on 'c' becomes ['a', 'b', 'c']. The ids are kept apart from the search, so a chosen feed stays
  // chosen while the search text hides its row.
  const [feedIds, setFeedIds] = useState<string[]>([])
  const [searchText, setSearchText] = useState('')
  // A ref changes at once, while state would keep its old value until the next render and let a
  // quick second press create the folder twice.
  const isCreating = useRef(false)
  const feeds = useMatchingFeeds(searchText)

  const reset = () => {
    setName('')
    setIsChoosing(false)
    setFeedIds([])
    setSearchText('')
  }
  const create = async () => {
    if (isCreating.current) {
      return
    }
    isCreating.current = true
    try {
      const { filteredViewId } = await createRssFolder(name, '', BY_CLICK, feedIds)
      navigation.navigate(
        ...inTab('Feed', 'FeedFilteredViewDocumentList', {
          screen: FilteredViewScreen.SplitBySeenStatusUnseen,
          filterQuery: getView(filteredViewId)?.query ?? '',
          queryName: name,
          previousRouteName: 'ManageFeedSources',
          filteredViewId,
          canGoBack: false,
        }),
      )
      // Reached only when the folder exists. After a failure the sheet stays open with the name
      // and the feeds still in it, so the same button can try again.
      close()
    } catch (error) {
      logger.error('Could not create the folder', { error })
      createToast({ content: 'The folder could not be created', category: 'error' })
    } finally {
      // Runs after success and failure alike; without it one failed attempt would block every
      // later one.
      isCreating.current = false
    }
  }
  const goOn = () => {
    // The name can be empty only on the first page, since the second has no field for it. The
    // button then reads "Done" and just closes.
    if (!name) {
      close()
    } else if (isChoosing) {
      void create()
    } else {
      // The same button goes on from both pages.
      passOverTouches()
      setIsChoosing(true)
    }
  }
  return (
    <TitledSheet
      sheet={SubMenu.AddFeedFolder}
      title="Add folder"
      openHeight={400}
      scrollAllowance={windowHeight - 450}
      leftButtonText="Cancel"
      onLeftButtonPress={close}
      rightButtonText={name ? 'Next' : 'Done'}
      onRightButtonPress={goOn}
      onClose={reset}
      holdsTyped={Boolean(name)}
    >
      {isChoosing ? (
        <View style={{ paddingTop: 16 }}>
          <SearchBar
            searchQuery={searchText}
            setSearchQuery={setSearchText}
            placeHolder="Find feed"
            showCancel={false}
          />
          <VirtualizedBottomSheetList itemHeight={MARKABLE_ITEM_HEIGHT}>
            {feeds.map((feed) => (
              <FeedForFolderItem
                key={feed.id}
                feed={feed}
                isAdded={feedIds.includes(feed.id)}
                onPress={(id) => setFeedIds((ids) => xor(ids, [id]))}
              />
            ))}
          </VirtualizedBottomSheetList>
        </View>
      ) : (
        <SheetThemedTextInput
          autoFocus
          value={name}
          onChangeText={setName}
          onSubmitEditing={goOn}
          placeholder="Enter the folder name"
          style={{ marginTop: 16 }}
        />
      )}
    </TitledSheet>
  )
}
