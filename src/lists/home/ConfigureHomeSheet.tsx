/*
 * Shows the saved views in two sections of a sheet, those on Home and the others, and changes the
 * Home configuration by taps and moves. No local state holds the choice: the rows come from two
 * hooks, and the handlers write through the functions of homeConfiguration. Visible rows go
 * through ReorderableRows, which works with ids and supplies the handle of a row, while hidden
 * ones are a plain list in the order of their names.
 */
import type { ReactNode } from 'react'
import { StyleSheet, TouchableOpacity, View } from 'react-native'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import type { FilteredView } from '#/foundations/stateTypes'
import {
  addViewToHome,
  getStoredIndex,
  removeViewFromHome,
  reorderViewInHome,
  useFilteredViewsInHome,
  useFilteredViewsNotInHome,
} from '#/lists/home/homeConfiguration'
import { ReorderableRows } from '#/lists/home/ReorderableRows'
import { globalState } from '#/store/state/globalState'
import { AddCircleIcon, RemoveCircleIcon, ViewIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { TitledSheet } from '#/ui/sheet/TitledSheet'
import { useFontScale } from '#/ui/text/fontScale'
import { SheetThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'
import { passOverTouches } from '#/ui/window/TouchGuard'

const logger = makeLogger('ConfigureHomeSheet')
const BY_TAP = { userInteraction: 'tap' }
const VIEW_ITEM_HEIGHT = 42

/** Chooses and orders the saved views that Home shows. */
export const ConfigureHomeSheet = () => (
  <TitledSheet sheet={SubMenu.ConfigureHome} title="Configure Home" openHeight={600}>
    <ViewChoice />
  </TitledSheet>
)

function ViewChoice() {
  const styles = useStyleWithTheme(makeStyles)
  const { iconTertiary } = useTheme()
  // Rows grow with the font, from 42 at a scale of 1 to 63 at 1.5. ReorderableRows and the rows
  // themselves get this same number and have to agree on it.
  const rowHeight = VIEW_ITEM_HEIGHT * useFontScale()
  const visibleViews = useFilteredViewsInHome()
  // Copied first, because sort works in place and would reorder the array that the hook returned.
  const hiddenViews = [...useFilteredViewsNotInHome()].sort((a, b) => a.name.localeCompare(b.name))

  // Stands for having no views at all. If just one section is empty, a note appears in that
  // section instead.
  if (visibleViews.length === 0 && hiddenViews.length === 0) {
    return (
      <View style={styles.empty}>
        <SvgIcon svg={ViewIcon} color={iconTertiary} width={48} height={48} />
        <SheetThemedText secondary style={styles.emptyText}>
          To configure your Home screen, first create a filtered view
        </SheetThemedText>
      </View>
    )
  }
  // The index that arrives counts the shown rows, while the configuration has its own list of ids,
  // so getStoredIndex translates between the two. The stored ids are read at the time of the move,
  // and a missing Home configuration counts as an empty list. A failure is logged and goes no
  // further.
  const move = async (id: string, shownIndex: number) => {
    const storedIds = globalState.getState().persistent.home?.views ?? []
    const newIndex = getStoredIndex(shownIndex, visibleViews, storedIds)
    try {
      await reorderViewInHome({ id, newIndex }, BY_TAP)
    } catch (error) {
      // The list shows the stored order again.
      logger.warn('Could not move the view', { error: String(error) })
    }
  }
  return (
    <View style={styles.body}>
      <Section title="Visible">
        {visibleViews.length > 0 ? (
          <ReorderableRows
            ids={visibleViews.map(({ id }) => id)}
            rowHeight={rowHeight}
            onMove={move}
            getName={(id) => visibleViews.find((it) => it.id === id)?.name ?? ''}
            renderRow={(id, handle) => {
              // ReorderableRows knows just the ids, so the view is looked up here. An id that is
              // no longer among the visible views draws nothing.
              const view = visibleViews.find((it) => it.id === id)
              return view ? <ViewItem view={view} height={rowHeight} handle={handle} /> : null
            }}
          />
        ) : (
          <Note text="Select a view below to add it to Home" />
        )}
      </Section>
      <Section title="Hidden">
        {hiddenViews.length > 0 ? (
          hiddenViews.map((view) => (
            <ViewItem key={view.id} view={view} height={rowHeight} isDisabled />
          ))
        ) : (
          <Note text="All views are visible" />
        )}
      </Section>
    </View>
  )
}

function Section({ title, children }: { title: string; children: ReactNode }) {
  const styles = useStyleWithTheme(makeStyles)
  return (
    <>
      <SheetThemedText tertiary role="heading" style={styles.sectionTitle}>
        {title}
      </SheetThemedText>
      <View style={styles.section}>{children}</View>
    </>
  )
}

function Note({ text }: { text: string }) {
  const styles = useStyleWithTheme(makeStyles)
  return (
    <SheetThemedText secondary style={styles.note}>
      {text}
    </SheetThemedText>
  )
}

interface ViewItemProps {
  view: FilteredView
  height: number
  /** It isn't on Home. */
  isDisabled?: boolean
  /** By which it is moved. */
  handle?: ReactNode
}

/**
 * One row for both sections. isDisabled picks the label, the icon, its colour and the action
 * together, so that a row labelled "Remove First" also removes. Hidden rows are given no handle
 * and so offer nothing to move them by.
 */
function ViewItem({ view, height, isDisabled = false, handle }: ViewItemProps) {
  const styles = useStyleWithTheme(makeStyles)
  const { iconDanger, iconInteractive } = useTheme()
  const { id } = view
  return (
    <View style={[styles.item, { height }]}>
      <TouchableOpacity
        role="button"
        aria-label={`${isDisabled ? 'Add' : 'Remove'} ${view.name}`}
        style={styles.include}
        onPress={() => {
          // The next row moves up under the finger.
          passOverTouches()
          // An added view goes to the end of Home, where it can then be moved. Neither call is
          // awaited.
          void (isDisabled
            ? addViewToHome({ id, index: 'append' }, BY_TAP)
            : removeViewFromHome({ id, ...BY_TAP }))
        }}
      >
        <SvgIcon
          svg={isDisabled ? AddCircleIcon : RemoveCircleIcon}
          color={isDisabled ? iconInteractive : iconDanger}
        />
      </TouchableOpacity>
      <SheetThemedText numberOfLines={1} ellipsizeMode="tail" style={styles.name}>
        {view.name}
      </SheetThemedText>
      {handle}
    </View>
  )
}

/**
 * The add or remove button takes the full height of its row, so the area to touch grows with the
 * font scale too.
 */
const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    body: { paddingBottom: 50 },
    sectionTitle: {
      marginTop: 20,
      marginBottom: 8,
      fontSize: 12,
      fontWeight: '500',
      textTransform: 'uppercase',
    },
    section: { borderRadius: 12, overflow: 'hidden' },
    note: { fontSize: 15, lineHeight: 21 },
    item: {
      flexDirection: 'row',
      alignItems: 'center',
      backgroundColor: theme.listItemBackground,
      borderBottomWidth: 1,
      borderBottomColor: theme.backgroundElevated,
    },
    include: { height: '100%', justifyContent: 'center', paddingHorizontal: 12 },
    name: { flex: 1, fontSize: 15 },
    empty: { width: '100%', alignItems: 'center', justifyContent: 'center', gap: 12, padding: 48 },
    emptyText: { fontSize: 15, lineHeight: 21, textAlign: 'center' },
  })
