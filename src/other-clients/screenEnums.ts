import { OnboardingStep } from '#/foundations/screenEnums'

/** A stored step only moves forward in its order. */
export const OnboardingStepOrder: OnboardingStep[] = [
  OnboardingStep.Welcome,
  OnboardingStep.Extension,
  OnboardingStep.MobileApp,
  OnboardingStep.Ready,
  OnboardingStep.New,
]

/** The panels of the document sidebar. */
export const RightSidebarVisiblePanel = {
  Chat: 'Chat',
  DocumentInfo: 'Info',
  DocumentNotebook: 'Notebook',
  NotebookParentInfo: 'Parent Info',
  DocNote: 'DocNote',
} as const

export type RightSidebarVisiblePanel =
  (typeof RightSidebarVisiblePanel)[keyof typeof RightSidebarVisiblePanel]

/** The kinds of title of the command palette. */
export const MainTitleType = {
  FocusedArticle: 'FocusedArticle',
  AllDocuments: 'AllDocuments',
  AllDocumentsInList: 'AllDocumentsInList',
  AboveFocusedDoc: 'AboveFocusedDoc',
  BelowFocusedDoc: 'BelowFocusedDoc',
  Ombrel: 'Ombrel',
  Rss: 'Rss',
  EditFeed: 'EditFeed',
  EditFilteredView: 'EditFilteredView',
} as const

export type MainTitleType = (typeof MainTitleType)[keyof typeof MainTitleType]
