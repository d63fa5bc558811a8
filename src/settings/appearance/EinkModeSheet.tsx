/*
 * Shows the same e-ink switches in a sheet that leads back to the appearance sheet, opened at 500
 * on tablets and 450 elsewhere.
 */
import { SubMenu } from '#/foundations/screenEnums'
import { isTablet } from '#/platform/isTablet'
import { EinkModeViewContainer } from '#/settings/appearance/EinkModeViewContainer'
import { StyleSubSheet } from '#/settings/appearance/StyleSubSheet'

export const EinkModeSheet = () => (
  <StyleSubSheet sheet={SubMenu.EinkMode} title="E-ink mode" openHeight={isTablet ? 500 : 450}>
    <EinkModeViewContainer />
  </StyleSubSheet>
)
