import { SubMenu } from '#/foundations/screenEnums'
import { MoveDocActions } from '#/lists/MoveDocActions'
import { TitledSheet } from '#/reading/panels/TitledSheet'

export const TriageSheet = () => (
  <TitledSheet sheet={SubMenu.Triage} title="Move to..." openHeight={300} rightButtonText="Cancel">
    <MoveDocActions />
  </TitledSheet>
)
