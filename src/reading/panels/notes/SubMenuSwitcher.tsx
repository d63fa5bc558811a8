/*
 * Draws two icon tabs with a raised pad that slides under the open one. A press only asks the
 * store to replace the open submenu; the new tab then comes back as `subMenu`, which recolours the
 * icons and moves the pad. The pad's position is the only state kept here.
 */
import { useEffect, useState } from 'react'
import { Animated, Easing, StyleSheet, TouchableOpacity, View } from 'react-native'
import { moveAlong } from '#/foundations/layout/sides'
import type { SubMenu } from '#/foundations/screenEnums'
import { replaceCurrentMobileSubmenuOpen } from '#/store/sheets'
import { qvAnimatedTiming } from '#/store/window/animationTiming'
import { NoteIcon, TagIcon } from '#/ui/icons/icons'
import { useNativeDriver } from '#/ui/motion/nativeDriver'
import { SvgIcon } from '#/ui/SvgIcon'
import { keepFieldFocus } from '#/ui/text/keepFieldFocus'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'

/**
 * Both the width of a tab and the way that the pad travels, so the pad lands exactly on the second
 * tab.
 */
const TAB_WIDTH = 64

interface SubMenuSwitcherProps {
  /** The open tab. */
  subMenu: SubMenu
  noteTab: SubMenu
  tagsTab: SubMenu
}

/** Changes between the note and the tags of a sheet. */
export function SubMenuSwitcher({ subMenu, noteTab, tagsTab }: SubMenuSwitcherProps) {
  const styles = useStyleWithTheme(makeStyles)
  const theme = useTheme()
  const offset = moveAlong(subMenu === noteTab ? 0 : TAB_WIDTH)
  // Made once, from the offset of the first render, so the pad starts under the open tab without
  // sliding there. Later offsets reach it only through the effect below.
  const [padOffset] = useState(() => new Animated.Value(offset))
  useEffect(() => {
    qvAnimatedTiming(padOffset, {
      toValue: offset,
      duration: 100,
      easing: Easing.ease,
      useNativeDriver,
    }).start()
  }, [padOffset, offset])
  const tabs = [
    { tab: noteTab, icon: NoteIcon, label: 'Note' },
    { tab: tagsTab, icon: TagIcon, label: 'Tags' },
  ]
  return (
    <View {...keepFieldFocus} role="tablist" style={styles.bar}>
      <Animated.View style={[styles.pad, { transform: [{ translateX: padOffset }] }]} />
      {tabs.map(({ tab, icon, label }) => (
        <TouchableOpacity
          key={tab}
          role="tab"
          aria-label={label}
          aria-selected={tab === subMenu}
          style={styles.tab}
          onPress={() => void replaceCurrentMobileSubmenuOpen(subMenu, tab)}
        >
          <SvgIcon
            svg={icon}
            color={tab === subMenu ? theme.iconPrimary : theme.iconSecondary}
            width={20}
            height={20}
          />
        </TouchableOpacity>
      ))}
    </View>
  )
}

/**
 * The numbers hang together: a tab of 32 with a padding of 2 on both sides makes the bar 36 high,
 * so a radius of 18 rounds its ends fully, and 16 does the same for the pad. The pad lies outside
 * the row's layout and repeats that padding as its inset; otherwise it would push the tabs aside
 * or sit askew under them.
 */
const makeStyles = (theme: Theme, isHighContrast: boolean) =>
  StyleSheet.create({
    bar: {
      flexDirection: 'row',
      padding: 2,
      borderRadius: 18,
      backgroundColor: theme.uAlpha200,
    },
    pad: {
      position: 'absolute',
      top: 2,
      bottom: 2,
      left: 2,
      width: TAB_WIDTH,
      borderRadius: 16,
      backgroundColor: theme.backgroundElevated,
      borderWidth: isHighContrast ? 1 : 0,
      borderColor: theme.borderSecondary,
      ...theme.shadow100,
    },
    tab: { width: TAB_WIDTH, height: 32, alignItems: 'center', justifyContent: 'center' },
  })
