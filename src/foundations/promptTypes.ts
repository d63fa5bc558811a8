/** The prompts of the reading assistant, as the server, the synced settings and other clients keep them. */

export const PromptsVersion = {
  V1: '1',
  V2: '2',
} as const
export type PromptsVersion = (typeof PromptsVersion)[keyof typeof PromptsVersion]

export const PromptScopeType = {
  Automatic: 'AUTOMATIC',
  Document: 'DOCUMENT',
  DocumentSpecial: 'DOCUMENT_SPECIAL',
  Passage: 'PASSAGE',
  Word: 'WORD',
} as const
export type PromptScopeType = (typeof PromptScopeType)[keyof typeof PromptScopeType]

/** The only scope key of the first format's overrides. */
export const PromptScope1 = {
  Document: 'DOCUMENT',
} as const
export type PromptScope1 = (typeof PromptScope1)[keyof typeof PromptScope1]

/** A prompt's identity inside its scope. Every prompt that a person made is `Generic`. */
export const PromptType = {
  Define: 'DEFINE',
  EncyclopediaLookup: 'LOOKUP',
  TermLookup: 'TERM_LOOKUP',
  Flashcard: 'FLASHCARD',
  PermanentNote: 'PERMANENT_NOTE',
  Simplify: 'SIMPLIFY',
  GenerateQuestions: 'GENERATE_QUESTIONS',
  WriteReview: 'WRITE_REVIEW',
  Ask: 'ASK',
  HighlightDocument: 'HIGHLIGHT_DOCUMENT',
  SummarizeDocument: 'SUMMARIZE_DOCUMENT',
  TagDocument: 'TAG_DOCUMENT',
  Translate: 'TRANSLATE',
  Custom: 'CUSTOM',
  Generic: 'GENERIC',
} as const
export type PromptType = (typeof PromptType)[keyof typeof PromptType]

export const PromptReturnType = {
  Text: 'TEXT',
  List: 'LIST',
} as const
export type PromptReturnType = (typeof PromptReturnType)[keyof typeof PromptReturnType]

export const PromptResponseAction = {
  AppendToNote: 'APPEND_TO_NOTE',
  CreateTags: 'CREATE_TAGS',
  CreateHighlights: 'CREATE_HIGHLIGHTS',
  UpdateSummary: 'UPDATE_SUMMARY',
} as const
export type PromptResponseAction = (typeof PromptResponseAction)[keyof typeof PromptResponseAction]

export const PromptModel = {
  GPT_35_TURBO: 'GPT_35_TURBO',
  GPT_4: 'GPT_4',
  GPT_4_TURBO: 'GPT_4_TURBO',
  GPT_4o: 'GPT_4o',
  GPT_4o_MINI: 'GPT_4o_MINI',
  GPT_4_1: 'GPT_4_1',
  GPT_4_1_MINI: 'GPT_4_1_MINI',
  GPT_4_1_NANO: 'GPT_4_1_NANO',
  O1: 'O1',
  O1_MINI: 'O1_MINI',
  O3: 'O3',
  O3_MINI: 'O3_MINI',
  O4_MINI: 'O4_MINI',
} as const
export type PromptModel = (typeof PromptModel)[keyof typeof PromptModel]

/** The one model that everybody may use. */
export const DefaultModel = PromptModel.GPT_4_1_MINI

export interface Prompt {
  type: PromptType
  title: string
  description?: string
  model: PromptModel
  system: string
  /** Template text; the server renders it. */
  template: string
  returnType?: PromptReturnType
  responseAction?: PromptResponseAction
  isCustomizable?: boolean
  /** Only an exact false hides the prompt. */
  isEnabled?: boolean
  isDefaultPrompt?: boolean
  /** Identifies a prompt that a person made among those of its scope. */
  position?: number
}

export interface PromptScope {
  type: PromptScopeType
  title: string
  description: string
  canRender?: boolean
  isCustomizable?: boolean
  prompts: Prompt[]
}

export interface PromptSet {
  version: typeof PromptsVersion.V2
  data: PromptScope[]
}

/** A person's changes of built-in prompts: by scope, then by prompt type. */
export type PromptOverrides = Record<string, Record<string, Partial<Prompt>>>

/** The prompts that a person made, by scope, in order of creation. */
export type CreatedPrompts = Record<string, Prompt[]>
