/*
 * Keeps a compact table of prompts grouped by scope and expands it, once at load, into the full
 * objects of the exported set. Each tuple gives type, title and template; the expansion writes the
 * defaults first and spreads the tuple's options over them, so an option wins and an absent one
 * leaves the default. The scope's other fields pass through unchanged beside the expanded prompts.
 * automaticPrompt takes its built-in texts from the result, finding scope and prompt by their type
 * strings.
 */
import * as templates from './templates'

/**
 * Read by position, so the order here has to match the destructuring in `promptSet`. A type is
 * unique only within its scope: ASK stands in three scopes, TRANSLATE in two.
 */
type Prompt = [
  type: string,
  title: string,
  template: string,
  options?: {
    returnType?: 'LIST'
    /**
     * Without it the prompt gets APPEND_TO_NOTE: DEFINE has no options at all and comes out as
     * TEXT with APPEND_TO_NOTE.
     */
    responseAction?: string
    /**
     * Only false can be written, as true is the default. The scope's own flag isn't copied down:
     * the summary prompt of DOCUMENT_SPECIAL comes out as true in a scope that says false.
     */
    isCustomizable?: false
    description?: string
  },
]

interface Scope {
  type: string
  title: string
  description: string
  canRender: boolean
  isCustomizable: boolean
  prompts: Prompt[]
}

/**
 * automaticPrompt asserts that AUTOMATIC is here with SUMMARIZE_DOCUMENT and TAG_DOCUMENT in it.
 * Renaming one still compiles, but the lookup then fails at run time, and the owner's rewordings
 * are kept under the same strings.
 */
const scopes: Scope[] = [
  {
    type: 'AUTOMATIC',
    title: 'Automatic document level prompts',
    description: 'Applies to newly saved documents automatically',
    canRender: true,
    isCustomizable: true,
    prompts: [
      [
        'SUMMARIZE_DOCUMENT',
        '🤏 Summarize the document',
        templates.summarize,
        { responseAction: 'UPDATE_SUMMARY' },
      ],
      [
        'TAG_DOCUMENT',
        '🏷️ Tag the document',
        templates.tag,
        {
          returnType: 'LIST',
          responseAction: 'CREATE_TAGS',
          description: 'Experimental (use at your own risk)',
        },
      ],
    ],
  },
  {
    type: 'WORD',
    title: 'Word and phrase level prompts',
    description: 'For selections of 3 words or fewer',
    canRender: false,
    isCustomizable: true,
    prompts: [
      ['DEFINE', '📖 Dictionary definition', templates.define],
      ['LOOKUP', '📚 Encyclopedia lookup', templates.lookUp],
      [
        'TERM_LOOKUP',
        '🩻 Internal x-ray (character, place, term)',
        templates.lookUpInText,
        { isCustomizable: false },
      ],
      ['ASK', '❓ Ask a question', templates.askAboutSelection, { isCustomizable: false }],
      ['TRANSLATE', '🇪🇸 Translate to Spanish (customizable!)', templates.translateWord],
    ],
  },
  {
    type: 'PASSAGE',
    title: 'Passage level prompts',
    description: 'For selections of sentences and paragraphs',
    canRender: false,
    isCustomizable: true,
    prompts: [
      ['ASK', '❓ Ask a question', templates.askAboutSelection, { isCustomizable: false }],
      ['SIMPLIFY', '👩🏫 Explain passage (simplify)', templates.simplify],
      ['PERMANENT_NOTE', '🕳️ Expand passage (elaborate)', templates.elaborate],
      ['FLASHCARD', '⏩ Pick up where I left off', templates.pickUp, { isCustomizable: false }],
      ['GENERATE_QUESTIONS', '🧠 Quiz me (and then answer)', templates.quiz],
      ['TRANSLATE', '🇪🇸 Translate to Spanish (customizable!)', templates.translatePassage],
    ],
  },
  {
    type: 'DOCUMENT',
    title: 'Document level prompts',
    description: 'For the whole document',
    canRender: false,
    isCustomizable: true,
    prompts: [
      ['ASK', '❓ Ask a question', templates.askAboutDocument, { isCustomizable: false }],
      ['GENERATE_QUESTIONS', '💭 Generate thought-provoking questions', templates.askQuestions],
      ['WRITE_REVIEW', '📋 Extract key takeaways and to dos', templates.takeAways],
      ['PERMANENT_NOTE', '📝 Draft newsletter blurb', templates.blurb],
    ],
  },
  {
    type: 'DOCUMENT_SPECIAL',
    title: 'Special document level prompts',
    description: 'Applies special metadata to the document',
    canRender: true,
    isCustomizable: false,
    prompts: [
      [
        'SUMMARIZE_DOCUMENT',
        'Summarize the document (manual)',
        templates.summarizeManually,
        { responseAction: 'UPDATE_SUMMARY' },
      ],
      [
        'TAG_DOCUMENT',
        'Tag the document (manual)',
        templates.tag,
        { returnType: 'LIST', responseAction: 'CREATE_TAGS' },
      ],
      [
        'HIGHLIGHT_DOCUMENT',
        '🟡 Highlight the document',
        templates.highlight,
        { returnType: 'LIST', responseAction: 'CREATE_HIGHLIGHTS', isCustomizable: false },
      ],
      ['CUSTOM', '⌨️ Manual prompt', templates.custom, { isCustomizable: false }],
    ],
  },
]

/** The prompts that apps offer until their user changes them. */
export const promptSet = {
  version: '2',
  data: scopes.map((scope) => ({
    ...scope,
    prompts: scope.prompts.map(([type, title, template, options = {}]) => ({
      type,
      title,
      description: '',
      model: 'GPT_4_1_MINI',
      system: 'You are a helpful reading assistant.',
      template,
      returnType: 'TEXT',
      responseAction: 'APPEND_TO_NOTE',
      isCustomizable: true,
      ...options,
    })),
  })),
}
