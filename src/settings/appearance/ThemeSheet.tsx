/*
 * Offers the theme tiles in a sheet of their own, without the rows that depend on a document.
 */
import { SubMenu } from '#/foundations/screenEnums'
import { ThemeSelector } from '#/settings/appearance/ThemeSelector'
import { TitledSheet } from '#/ui/sheet/TitledSheet'

export const ThemeSheet = () => (
  <TitledSheet sheet={SubMenu.Theme} title="Customize theme" openHeight={300}>
    <ThemeSelector style={{ marginBottom: 16 }} />
  </TitledSheet>
)
