/*
 * Offers one action, a request for an export of the account that is delivered as an emailed link,
 * so nothing is downloaded here.
 */
import { makeLogger } from '#/foundations/logger'
import { exportFull } from '#/settings/export/exportRequests'
import { ActionRow, Explanation, SettingsScreen } from '#/settings/SettingsScreen'
import { getFailureCode } from '#/store/toastFailedRequest'
import { List } from '#/ui/list/List'

const logger = makeLogger('ExportData')

/**
 * The catch ends a rejection in a warning that carries just the failure code, so the press handler
 * never leaves it unhandled.
 */
const requestExport = () =>
  exportFull('Download link emailed').catch((error) =>
    logger.warn('The export was not begun', { code: getFailureCode(error) }),
  )

export const ExportData = () => (
  <SettingsScreen title="Export account data">
    <Explanation>
      Exported files will be processed and sent to you as a download link via email.
    </Explanation>
    <List>
      <ActionRow
        title="Export account content"
        color="textInteractive"
        isCentered
        onPress={requestExport}
      />
    </List>
  </SettingsScreen>
)
