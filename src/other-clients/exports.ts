import { writeOpml } from '#/other-clients/writeOpml'
import { requestServer } from '#/settings/requestServer'
import { globalState } from '#/store/state/globalState'

export { getFilteredViewsByFeedId } from '#/other-clients/writeOpml'

/** The library in files: all documents, uploads, and the feeds for other readers. */

const getText = async (path: string): Promise<string> => (await requestServer(path)).text()

export const exportDocuments = () => getText('/ombrel/api/export_everything/')

export const exportFiles = () => getText('/ombrel/api/export_uploaded_files/')

export async function templateValidation(template: string): Promise<unknown> {
  const path = '/ombrel/api/export_template_validation/'
  return (await requestServer(path, { method: 'POST', body: template })).json()
}

/** The subscriptions as other feed readers import them. */
export async function exportOPML(): Promise<string | null> {
  const { rssFeeds, filteredViews } = globalState.getState().persistent
  return rssFeeds ? writeOpml(rssFeeds, filteredViews) : null
}
