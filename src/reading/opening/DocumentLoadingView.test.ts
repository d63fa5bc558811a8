/*
 * Runs the choice of the loading notice through the states a document can be in, without rendering
 * anything. Each case starts from the same blank state and changes what matters to it, so two
 * neighbouring cases show which single fact tips the answer.
 */
import { expect, test } from 'vitest'
import { createInitialTransientDocumentData } from '#/foundations/documents/transientDocumentData'
import { getLoadingNotice } from '#/reading/opening/DocumentLoadingView'

/**
 * The first status is about the request for the content, the second about the server's parsing;
 * the rest comes from the initial transient data.
 */
const makeDoc = (contentRequestLoadingStatus: string, contentParsingStatus: string) =>
  ({
    category: 'article',
    url: 'https://example.com/',
    transientData: {
      ...createInitialTransientDocumentData(),
      contentRequestLoadingStatus,
      contentParsingStatus,
    },
  }) as Parameters<typeof getLoadingNotice>[0]['doc']

/**
 * No document, no time passed and no answer, but with the chapters loaded, so that they don't
 * decide a case by accident.
 */
const nowhere = {
  doc: null,
  wasSeen: false,
  chaptersStatus: 'loaded' as const,
  hasWaited: false,
  wasAnswered: false,
  hasContent: false,
}

// In the queue and on a slow network the statuses and the wait are the same; only `wasAnswered`
// tells "first-save" from "empty". A missing text counts as unreadable even though parsing
// succeeded, because `hasContent` is false.
test.each([
  ['not here yet', nowhere, 'empty'],
  ['not here after a while', { ...nowhere, hasWaited: true }, 'not-found'],
  ['deleted while open', { ...nowhere, hasWaited: true, wasSeen: true }, 'empty'],
  [
    'waiting for its chapters',
    { ...nowhere, chaptersStatus: 'loading', doc: makeDoc('loaded', 'success') },
    'nothing',
  ],
  [
    'refused its chapters',
    { ...nowhere, chaptersStatus: 'failed', doc: makeDoc('loaded', 'success') },
    'retrying',
  ],
  ['refused by the server', { ...nowhere, doc: makeDoc('failed', 'pending') }, 'retrying'],
  ['never fetched', { ...nowhere, doc: makeDoc('unloaded', 'task_not_started') }, 'empty'],
  [
    'still in the queue of the server after a while',
    {
      ...nowhere,
      hasWaited: true,
      wasAnswered: true,
      doc: makeDoc('loading', 'task_not_started'),
    },
    'first-save',
  ],
  [
    'asked for once more, after a first failure',
    { ...nowhere, hasFailed: true, doc: makeDoc('loading', 'task_not_started') },
    'retrying',
  ],
  [
    'still on its way through a slow network',
    { ...nowhere, hasWaited: true, doc: makeDoc('loading', 'task_not_started') },
    'empty',
  ],
  ['being parsed', { ...nowhere, doc: makeDoc('loaded', 'pending') }, 'first-save'],
  ['on its way', { ...nowhere, doc: makeDoc('loading', 'success') }, 'nothing'],
  ['unreadable', { ...nowhere, doc: makeDoc('loaded', 'fail') }, 'unreadable'],
  ['without a text', { ...nowhere, doc: makeDoc('loaded', 'success') }, 'unreadable'],
  [
    'about to be drawn',
    { ...nowhere, hasContent: true, doc: makeDoc('loaded', 'success') },
    'nothing',
  ],
] as const)('a document that is %s', (_case, state, notice) => {
  expect(getLoadingNotice(state)).toBe(notice)
})
