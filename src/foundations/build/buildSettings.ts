import appConfig from '../../../app.json'

/**
 * What the bundle was built for. A setting is given as an environment variable while bundling; the
 * bundler writes its value in place of the whole expression, so the names stay spelled out.
 */

const SERVER_BASE_URL = readOrigin(process.env.EXPO_PUBLIC_SERVER_BASE_URL)

/** "same-origin" stands for the server that the browser loads the app from. */
function readOrigin(setting: string | undefined): string | undefined {
  return (setting === 'same-origin' ? getOwnOrigin() : setting) || undefined
}

/** The reading page has no origin of its own; it stands in a frame of the app's page. */
function getOwnOrigin(): string | undefined {
  const origin = globalThis.location?.origin
  return origin === 'null' ? new URL(document.baseURI).origin : origin
}

/** Where the server stands that a release build talks to. */
const productionServerOrigin =
  readOrigin(process.env.EXPO_PUBLIC_PRODUCTION_SERVER_ORIGIN) ?? 'https://corvalen.example'

/** The maker's pages are on the server itself unless a build says otherwise. */
const ownPages = SERVER_BASE_URL ?? productionServerOrigin

const androidApplicationId = appConfig.expo.android.package

export const buildSettings = {
  /** The server of development and test builds. */
  SERVER_BASE_URL,
  productionServerOrigin,
  /** Then it is reached without any network, also by a phone that a cable leads to it. */
  isServerOnThisMachine: /^http:\/\/(127\.|localhost[:/]|\[::1\])/.test(ownPages),

  /** Serves the help documents. */
  blogOrigin: process.env.EXPO_PUBLIC_BLOG_ORIGIN || ownPages,
  /** Serves the terms of service and the privacy policy. */
  makerWebOrigin: process.env.EXPO_PUBLIC_MAKER_WEB_ORIGIN || ownPages,
  /** Links to either of the two web origins open in the app. */
  webAppOrigin: process.env.EXPO_PUBLIC_WEB_APP_ORIGIN || appConfig.expo.extra.webAppOrigin,
  secondWebOrigin:
    process.env.EXPO_PUBLIC_SECOND_WEB_ORIGIN || appConfig.expo.extra.secondWebOrigin,
  /** Publishes the curated reading list. */
  curatedServiceOrigin: process.env.EXPO_PUBLIC_CURATED_SERVICE_ORIGIN || ownPages,
  /** Serves the embedded player. A local server stands in for the site, which lacks its samples. */
  videoPlayerOrigin:
    process.env.EXPO_PUBLIC_VIDEO_PLAYER_ORIGIN ||
    (ownPages.startsWith('http:') ? ownPages : 'https://www.youtube.com'),

  helpDocumentIds: {
    onboarding: '7d0c3c1e-6f0a-4f5e-9b7e-2a1c5d8e4f01',
    faq: '7d0c3c1e-6f0a-4f5e-9b7e-2a1c5d8e4f02',
    discoverMarlowick: '7d0c3c1e-6f0a-4f5e-9b7e-2a1c5d8e4f03',
  },
  /** The server writes this address into documents: a tap on it asks for a fresh parse. */
  reparseMarkerUrl: 'https://ombrel-reparse/',
  /** Two services whose pages tell where their authors' feeds are. */
  bloggingServiceHost: process.env.EXPO_PUBLIC_BLOGGING_SERVICE_HOST || 'medium.com',
  newsletterServiceHost: process.env.EXPO_PUBLIC_NEWSLETTER_SERVICE_HOST || 'substack.com',
  /** Domains whose documents get no public page. */
  publishersAgainstSharing: (
    process.env.EXPO_PUBLIC_PUBLISHERS_AGAINST_SHARING ||
    'dailyledger.example,marketgazette.example,theparlour.example,quarterfold.example,capitalwire.example'
  ).split(',') as string[],
  supportEmail: process.env.EXPO_PUBLIC_SUPPORT_EMAIL || 'support@corvalen.example',

  /** Without an endpoint nothing is reported. */
  crashReportEndpoint: process.env.EXPO_PUBLIC_CRASH_REPORT_ENDPOINT || undefined,
  pageCrashReportEndpoint: process.env.EXPO_PUBLIC_PAGE_CRASH_REPORT_ENDPOINT || undefined,

  appVersion: appConfig.expo.version,
  androidApplicationId,
  storePageUrl: `https://play.google.com/store/apps/details?id=${androidApplicationId}`,
  /** Identifies the app to the push-notification service. */
  pushProjectId: process.env.EXPO_PUBLIC_PUSH_PROJECT_ID || undefined,
  /** Followed by an update's id, the update's page on the over-the-air update service. */
  updatePageUrl: process.env.EXPO_PUBLIC_UPDATE_PAGE_URL || undefined,

  isTestRun: process.env.EXPO_PUBLIC_TEST_RUN === 'true',
  deployPreviewBranch: process.env.EXPO_PUBLIC_DEPLOY_PREVIEW_BRANCH || undefined,
  logLevel: process.env.EXPO_PUBLIC_LOG_LEVEL || undefined,
  shouldPrintSqlQueryPlans: process.env.EXPO_PUBLIC_PRINT_SQL_QUERY_PLANS === 'true',
  /** Set only for the script of the reading page. */
  isReadingPage: process.env.IS_READING_PAGE === 'true',
}
