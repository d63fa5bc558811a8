/*
 * Lists the reading fonts by group and stores the one that is pressed. Each label is drawn in its
 * own font by way of FAMILIES, and the font held in the mobile ombrelSettings is marked.
 */
import { Fragment } from 'react'
import { Platform } from 'react-native'
import {
  MOBILE_CSS_FONTS_SANS_SERIF,
  MOBILE_CSS_FONTS_SERIF,
  MOBILE_FONTS,
} from '#/foundations/layout/typography'
import { type Font, SubMenu } from '#/foundations/screenEnums'
import { StyleSubSheet } from '#/settings/appearance/StyleSubSheet'
import { setFont } from '#/store/settings/readingSettings'
import { globalState } from '#/store/state/globalState'
import { List } from '#/ui/list/List'
import { ListDivider } from '#/ui/list/ListDivider'
import { ChoiceItem } from '#/ui/sheet/ChoiceItem'

/**
 * The keys are shown as captions, and their order here is the order on the sheet.
 */
const GROUPS = { serif: MOBILE_CSS_FONTS_SERIF, 'sans serif': MOBILE_CSS_FONTS_SANS_SERIF }

/**
 * Later spreads win, so a platform's entry replaces a shared one for the same font. On a platform
 * that is neither Android nor iOS, Platform.select gives undefined here, and spreading that adds
 * nothing.
 */
const FAMILIES: Partial<Record<Font, string>> = {
  ...MOBILE_FONTS.shared,
  ...Platform.select({ android: MOBILE_FONTS.android, ios: MOBILE_FONTS.ios }),
}

export function FontSheet() {
  const chosen = globalState(({ client }) => client.ombrelSettings.mobile.font)
  return (
    <StyleSubSheet sheet={SubMenu.FontSettings} title="Choose font" openHeight={500}>
      {Object.entries(GROUPS).map(([caption, fonts]) => (
        <Fragment key={caption}>
          <ListDivider label={caption} />
          <List>
            {fonts.map((font) => (
              <SelectFontAction
                key={font}
                font={font}
                systemFont={FAMILIES[font]}
                selected={font === chosen}
              />
            ))}
          </List>
        </Fragment>
      ))}
    </StyleSubSheet>
  )
}

interface SelectFontActionProps {
  font: Font
  /**
   * Undefined when FAMILIES has no entry; the label then falls back to the default font.
   */
  systemFont: string | undefined
  selected: boolean
}

const SelectFontAction = ({ font, systemFont, selected }: SelectFontActionProps) => (
  <ChoiceItem
    label={font}
    labelStyle={{ fontFamily: systemFont, fontSize: 18 }}
    isSelected={selected}
    onPress={() => void setFont(font, { userInteraction: 'tap' })}
  />
)
