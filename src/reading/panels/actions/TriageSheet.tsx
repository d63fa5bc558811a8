/*
 * Wraps the text rows of MoveDocActions in a sheet of their own, with a button to cancel.
 */
import { SubMenu } from '#/foundations/screenEnums'
import { MoveDocActions } from '#/reading/panels/actions/MoveDocActions'
import { TitledSheet } from '#/ui/sheet/TitledSheet'

export const TriageSheet = () => (
  <TitledSheet sheet={SubMenu.Triage} title="Move to..." openHeight={300} rightButtonText="Cancel">
    <MoveDocActions />
  </TitledSheet>
)
