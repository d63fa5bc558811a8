/*
 * Sends the three kinds of feedback to the server: general reports, parsing errors and feeds with
 * partial content. All of them go through `report`, which posts the body as JSON and turns the
 * result into a toast and a boolean. Callers therefore need no handling of failed requests, but
 * must look at the boolean where success matters.
 */
import { getDocument } from '#/documents/stateGetters'
import { buildSettings } from '#/foundations/build/buildSettings'
import { isHarrowin } from '#/foundations/build/environmentFlags'
import { runSave } from '#/foundations/network/runningSaves'
import { device } from '#/platform/device'
import { requestServer } from '#/settings/requestServer'
import type { FeedbackCategory, FeedbackSubCategory } from '#/store/feedbackEnums'
import { toastFailedRequest } from '#/store/toastFailedRequest'
import { createToast } from '#/store/toasts'

/** Each request tells its outcome in a toast, and resolves to whether the server has the report. */

export interface FeedbackMetadata {
  platform: 'mobile'
  device: 'android'
  version: string
  url?: string
  userAgentInfo: string
}

/**
 * Without a document `url` is undefined, and `JSON.stringify` then leaves the key out.
 */
export function getFeedbackMetadata(docId: string | undefined): FeedbackMetadata {
  const version = `${device.appVersion} (${device.buildVersion})`
  return {
    platform: 'mobile',
    device: 'android',
    version,
    url: docId && `tallvane://read/${docId}`,
    userAgentInfo: `${version} on android ${device.osVersion}, deviceId: ${device.deviceId ?? 'unknown'}`,
  }
}

/**
 * `subject` completes the text of the error toast, `thanks` is the whole text of the success
 * toast.
 */
async function report(
  path: string,
  body: object,
  { subject, thanks }: { subject: string; thanks: string },
): Promise<boolean> {
  try {
    await runSave(() => requestServer(path, { method: 'POST', body: JSON.stringify(body) }))
  } catch (error) {
    toastFailedRequest(`Failed to report ${subject}`, error)
    return false
  }
  // Stands after the `try`, so that a problem in showing the toast isn't told as a failed request.
  createToast({ category: 'success', content: thanks })
  return true
}

export const createFeedbackRequest = (
  description: string,
  category: FeedbackCategory,
  subCategory?: FeedbackSubCategory,
  metadata?: FeedbackMetadata,
): Promise<boolean> =>
  report(
    '/ombrel/api/feedback_request',
    { description, category, subCategory, metadata: metadata ?? {}, isHarrowin: isHarrowin() },
    { subject: 'issue', thanks: 'Issue reported. Thanks!' },
  )

/**
 * Looks the document up first, because the report quotes its address; a missing one ends here
 * without a request.
 */
export async function createLinearIssue(docId: string, description: string): Promise<boolean> {
  const doc = await getDocument(docId)
  if (!doc) {
    createToast({ category: 'error', content: 'Document not found!' })
    return false
  }
  // `\r\n` comes first in the pattern, so that it counts as one break: `One\r\nTwo` gives two
  // lines, not three. The empty string leaves a blank line before the addresses.
  const lines = [
    ...description.split(/\r\n|\r|\n/),
    '',
    `Document url: ${doc.url}`,
    `Document in admin: ${buildSettings.productionServerOrigin}/admin/ombrel/document/${docId}`,
  ]
  return report(
    '/ombrel/api/linear',
    // The issue tracker wants its line breaks written out.
    { description: lines.join('\\n'), title: `Parsing glitch: ${docId}` },
    { subject: 'parsing error', thanks: 'Parsing error reported. Thanks!' },
  )
}

export const markFeedAsPartial = (docId: string): Promise<boolean> =>
  report(
    '/ombrel/api/report_partial_feed',
    { docId },
    { subject: 'partial feed', thanks: 'Partial feed content reported' },
  )
