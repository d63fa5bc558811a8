/*
 * Maps the names of jobs to the work behind them, mostly by handing over to other modules. The job
 * runner looks a kind up here, waits for what its work returns and sets the job to success, or to
 * failure if it throws. Work that goes on in the background must therefore return its promise.
 * Arguments come unchecked from the app, so each entry converts or compares them before use.
 */
import { buildDigest } from '../digest/buildDigest'
import { importPosts } from '../feeds/importPosts'
import { sendMail } from '../mail/sendMail'
import { parseDocument } from '../saving/parseDocument'
import { updateBundle } from '../sharing/bundles'
import { enhanceTranscript } from './enhanceTranscript'
import type { JobKind } from './jobRunner'
import { reparseDocuments, reparsePdf } from './reparse'
import { setUpNewSpace } from './setUpNewSpace'

/** What each kind of job does, by the name that apps order it by. */
export const jobKinds: Record<string, JobKind> = {
  'parse-new-document': {
    work({ server, library, arguments: { docId, large } }) {
      // A missing or empty page counts as none, and the parser then gets no fourth argument.
      const page = (large as { html?: string } | undefined)?.html
      return parseDocument(server, library, String(docId), page ? { page } : undefined)
    },
  },

  'rss-import': {
    async work({ server, library, arguments: { only, newArticlesToAdd } }) {
      if (only !== undefined) {
        await importPosts(server, library, String(only), 5)
        return
      }
      // A feed counts as known once a live document comes from it. With feeds a, b and c and a
      // document from b, only a and c are imported. Documents without a feed add undefined, which
      // equals no key.
      const known = new Set(
        library.liveDocuments().map(({ source_specific_data }) => source_specific_data?.rss_feed),
      )
      const newFeeds = Object.keys(library.state.rssFeeds ?? {}).filter((id) => !known.has(id))
      const now = Date.now()
      // Feeds run side by side and share one time. A count that is missing, zero or no number
      // becomes 1.
      await Promise.all(
        newFeeds.map((id) => importPosts(server, library, id, Number(newArticlesToAdd) || 1, now)),
      )
    },
  },

  'set-up-new-space': {
    isQuick: true,
    work: ({ server, library }) => setUpNewSpace(server, library),
  },
  'generate-first-daily-digest': {
    isQuick: true,
    work: ({ server, library }) =>
      buildDigest(library, server.accounts.all.get(library.accountId)?.clockOffset),
  },

  'reparse-parsed-document': {
    work: ({ server, library, arguments: { parsedDocId } }) =>
      reparseDocuments(server, library, String(parsedDocId)),
  },
  'reparse-pdf-document': {
    work: ({ server, library, arguments: { documentId } }) =>
      reparsePdf(server, library, String(documentId)),
  },
  'enhance-youtube-transcript': {
    work: ({ library, arguments: { documentId } }) =>
      enhanceTranscript(library, String(documentId)),
  },

  'toggle-email-subscription-status': {
    isQuick: true,
    // An order that carries true stores false; anything else, a missing value included, stores
    // true. Entries for other senders are kept.
    work({ library, arguments: { from_email, subscribed } }) {
      library.change((draft) => {
        // The job carries the state that the user wanted to leave.
        draft.putMember('emailSubscriptions', {
          ...draft.member('emailSubscriptions'),
          [String(from_email)]: { subscribed: subscribed !== true },
        })
      })
    },
  },
  'toggle-original-email-view-status': {
    isQuick: true,
    // Only a real true switches the view on for this author; the text "true" stores false. The
    // choices for other authors are copied along.
    work({ server, account, arguments: { authorEmailAddress, originalEmailViewStatus } }) {
      server.accounts.change(account.id, ({ originalEmailViews }) => ({
        originalEmailViews: {
          ...originalEmailViews,
          [String(authorEmailAddress)]: originalEmailViewStatus === true,
        },
      }))
    },
  },
  'update-import-email-address': {
    isQuick: true,
    // A name that the account already has moves to the end instead of appearing twice: a, b with a
    // new order for a becomes b, a. The error leaves the list as it was.
    work({ server, account, arguments: { nonce } }) {
      const name = String(nonce)
      if (!/^[a-z0-9]+$/.test(name) || server.accounts.isImportAddressTaken(name, account)) {
        throw new Error('This import address is taken.')
      }
      // The older ones go on working.
      server.accounts.change(account.id, ({ importAddresses }) => ({
        importAddresses: [...importAddresses.filter((other) => other !== name), name],
      }))
    },
  },
  'update-bundle': {
    isQuick: true,
    work: ({ server, library, arguments: { filtered_view_id, enabled } }) =>
      updateBundle(server, library, String(filtered_view_id), enabled === true),
  },
  'generate-email-for-app-install': {
    isQuick: true,
    work: ({ server, account }) =>
      sendMail(server, account.id, {
        subject: 'Ombrel for your browser',
        text: 'With the extension, one click saves the page that you are on.',
      }),
  },
}
