type Prompt = [
  type: string,
  title: string,
  template: string,
  options?: {
    returnType?: 'LIST'
    responseAction?: string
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

const summary = `Summarize the text below in two or three plain sentences.

Title: {{ document.title }}
Author: {{ document.author }}
"""
{% if (document.content | count_tokens) > 4000 %}{{ document.html | central_paragraphs | join('\\n\\n') }}{% else %}{{ document.content }}{% endif %}
"""`

const tags = `Pick the tags that fit the text below best, three at most, separated by commas. Prefer broad ones.

Title: {{ document.title }}
"""
{{ document.content | central_sentences | join('\\n') }}
"""`

const question = (about: string) => `Answer the question from the text alone.

Question: {{ input("What would you like to know?") }}
${about}
"""
{{ document.content | lexical_search(query=selection, limit=5) }}
"""`

const aboutSelection = (task: string) => `${task}

"""
{{ selection }}
"""
It stands in this sentence: {{ selection.sentence }}`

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
        summary,
        { responseAction: 'UPDATE_SUMMARY' },
      ],
      [
        'TAG_DOCUMENT',
        '🏷️ Tag the document',
        tags,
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
      [
        'DEFINE',
        '📖 Dictionary definition',
        aboutSelection('Define this word as it is used here.'),
      ],
      [
        'LOOKUP',
        '📚 Encyclopedia lookup',
        aboutSelection('Explain this as an encyclopedia would.'),
      ],
      [
        'TERM_LOOKUP',
        '🩻 Internal x-ray (character, place, term)',
        aboutSelection('Say what the document tells about this so far.'),
        { isCustomizable: false },
      ],
      ['ASK', '❓ Ask a question', question('About: {{ selection }}'), { isCustomizable: false }],
      [
        'TRANSLATE',
        '🇪🇸 Translate to Spanish (customizable!)',
        aboutSelection('Translate this to Spanish.'),
      ],
    ],
  },
  {
    type: 'PASSAGE',
    title: 'Passage level prompts',
    description: 'For selections of sentences and paragraphs',
    canRender: false,
    isCustomizable: true,
    prompts: [
      ['ASK', '❓ Ask a question', question('About: {{ selection }}'), { isCustomizable: false }],
      ['SIMPLIFY', '👩🏫 Explain passage (simplify)', aboutSelection('Say this in simpler words.')],
      [
        'PERMANENT_NOTE',
        '🕳️ Expand passage (elaborate)',
        aboutSelection('Write a paragraph that goes further.'),
      ],
      [
        'FLASHCARD',
        '⏩ Pick up where I left off',
        'Recall what {{ document.title }} has said up to {{ highlight.position }} per cent, in three sentences.',
        { isCustomizable: false },
      ],
      [
        'GENERATE_QUESTIONS',
        '🧠 Quiz me (and then answer)',
        `{% if highlight.note %}Answer this question: {{ highlight.note }}{% else %}${aboutSelection('Ask one question about this.')}{% endif %}`,
      ],
      [
        'TRANSLATE',
        '🇪🇸 Translate to Spanish (customizable!)',
        aboutSelection('Translate this to Spanish.'),
      ],
    ],
  },
  {
    type: 'DOCUMENT',
    title: 'Document level prompts',
    description: 'For the whole document',
    canRender: false,
    isCustomizable: true,
    prompts: [
      [
        'ASK',
        '❓ Ask a question',
        question('Title: {{ document.title }}'),
        { isCustomizable: false },
      ],
      [
        'GENERATE_QUESTIONS',
        '💭 Generate thought-provoking questions',
        'Ask three questions that {{ document.title }} leaves open.\n\n{{ document.content | central_sentences }}',
      ],
      [
        'WRITE_REVIEW',
        '📋 Extract key takeaways and to dos',
        `List what to take away from {{ document.title }}, given this: {{ input("How does it relate to your work or life?") }}
{% for highlight in highlights %}- {{ highlight.content }}
{% endfor %}`,
      ],
      [
        'PERMANENT_NOTE',
        '📝 Draft newsletter blurb',
        `Recommend {{ document.title }} in a few lines. The main point is: {{ input("Your key insight in a few words?") }}
{{ document.summary }}`,
      ],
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
        summary,
        { responseAction: 'UPDATE_SUMMARY' },
      ],
      [
        'TAG_DOCUMENT',
        'Tag the document (manual)',
        tags,
        { returnType: 'LIST', responseAction: 'CREATE_TAGS' },
      ],
      [
        'HIGHLIGHT_DOCUMENT',
        '🟡 Highlight the document',
        '{# nowisp #}\n{{ document.html | central_paragraphs | tojson }}',
        { returnType: 'LIST', responseAction: 'CREATE_HIGHLIGHTS', isCustomizable: false },
      ],
      [
        'CUSTOM',
        '⌨️ Manual prompt',
        '{# Write what you want to ask here. #}\n{{ document.title }}: {{ selection }}',
        { isCustomizable: false },
      ],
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
