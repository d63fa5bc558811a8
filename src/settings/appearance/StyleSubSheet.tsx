import type { ComponentProps } from 'react'
import { openStyleSettingsSubMenu } from '#/store/sheets'
import { TitledSheet } from '#/ui/sheet/TitledSheet'

/** A sheet that takes the place of the appearance sheet and leads back to it. */
export const StyleSubSheet = (props: ComponentProps<typeof TitledSheet>) => (
  <TitledSheet
    leftButtonText="Back"
    onLeftButtonPress={() => void openStyleSettingsSubMenu()}
    {...props}
  />
)
