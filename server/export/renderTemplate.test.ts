/*
 * Runs templates through renderTemplate and its worker thread. The tests go from plain results and
 * the length of excerpts to templates that must end in a TemplateError, answers to response(), and
 * single steps that the limits on time and memory have to end.
 */
import { expect, test } from 'vitest'
import { renderTemplate, TemplateError } from './renderTemplate'

/**
 * The dotted key gives a string an attribute: title is plain text, and yet title.sentence gives
 * "It is kept."
 */
const values = {
  title: 'A Queue Is a Promise',
  'title.sentence': 'It is kept.',
  tags: ['software', 'work'],
  highlights: [
    { content: 'It will happen.', note: 'Really?', tags: [] },
    { content: 'It will happen once.', tags: ['quotes'] },
  ],
}

/**
 * A single line break keeps "year" and "2" in one paragraph; two in a row part 2 from 3.
 */
const LINE = 'We moved to the coast in the winter of year '

// A minus sign in a tag eats the blanks on its side, so without a url the second case keeps its
// heading alone. Names that the values lack give empty text, even constructor, which JavaScript
// strings have.
test.each([
  ['# {{ title }}', '# A Queue Is a Promise'],
  ['{% if url -%}\n- URL: {{url}}\n{% endif -%}\n\n## Highlights', '## Highlights'],
  [
    '{% if tags -%}\n- Tags: {% for tag in tags %}{{tag}} {% endfor %}\n{% endif -%}',
    '- Tags: software work \n',
  ],
  [
    '{% for h in highlights %}\n{{h.content}}\n{% if h.note -%}Note: {{h.note}}{% endif -%}\n{% endfor %}',
    '\nIt will happen.\nNote: Really?\nIt will happen once.\n',
  ],
  ['a {#- nothing -#} b {%- if not url %}!{% elif title %}?{% else %}.{% endif %}', 'ab!'],
  ['{{ constructor }}{{ title.constructor.name }}{{ tags.__proto__ }}{{ process.env }}', ''],
  ['{{ tags }}{% for x in nothing %}?{% endfor %}\n', 'software, work\n'],
  ['{% set a, b = " X | y".split("|") %}{{ a | trim | lower }}{{ tags[-1:] | length }}', 'x1'],
  ['{{ title }}: {{ title.sentence }}', 'A Queue Is a Promise: It is kept.'],
  ['{{ tags | lexical_search(query="work", tokens_before=0) | join | upper }}', 'WORK'],
  // "Where is the house?" finds "The cat sleeps in the house.", and not "The river flows past."
  [
    '{{ "แม่น้ำไหลผ่าน\\nแมวนอนอยู่ในบ้าน" | lexical_search(query="บ้านอยู่ที่ไหน", tokens_before=0, tokens_after=0) | join("|") }}',
    'แมวนอนอยู่ในบ้าน',
  ],
  // "Of grandmother" finds "Grandmother sang.", and not "The river flows."
  [
    '{{ "할머니는 노래했다.\\n강이 흐른다." | lexical_search(query="할머니의", tokens_after=0) | join("|") }}',
    '할머니는 노래했다.',
  ],
  [
    '{{ "Wie schön.\\nEine verschlüsselte Platte.\\nWie neu." | lexical_search(query="Wie verschlüsseln?", tokens_before=0, tokens_after=0, limit=1) | join("|") }}',
    'Eine verschlüsselte Platte.',
  ],
  [
    '{{ "Petersburg froze.\\nPetersburg burnt.\\nThen Peter came.\\nPeter sang.\\nPeter left." | lexical_search(query="Peter", tokens_before=0, tokens_after=0, limit=3) | join("|") }}',
    'Then Peter came.|Peter sang.|Peter left.',
  ],
  [
    '{{ "She saw Natasha.\\nNothing came." | lexical_search(query="Natashas", tokens_after=0) | join("|") }}',
    'She saw Natasha.',
  ],
  [
    `{{ "<table><td><h2>Dear readers of this long and faithful letter</h2><div>${LINE}1</div>${LINE}<br>2<br> <br>${LINE}3<p>${LINE}4</p></table>" | central_paragraphs | join("|") }}`,
    `${LINE}1|${LINE}2|${LINE}3|${LINE}4`,
  ],
])('%j gives %j', async (template, text) => {
  expect(await renderTemplate(template, values)).toBe(text)
})

test.each([
  ['long sentences', '.'],
  ['no marks between sentences', ''],
])('a model can take in the excerpts of a text with %s', async (_name, mark) => {
  // Each piece has 91 words, nearly 91,000 in all. Without marks they make one single sentence.
  const text = Array.from({ length: 999 }, (_, at) => `T${at}${' and the river'.repeat(30)}${mark}`)
  const excerpts = ['central_sentences', 'lexical_search(query="T7", limit=10)']
  for (const excerpt of excerpts) {
    const template = `{{ text | ${excerpt} | count_tokens }}`
    const tokens = Number(await renderTemplate(template, { text: text.join(' ') }))
    expect(tokens, excerpt).toBeGreaterThan(99)
    expect(tokens, excerpt).toBeLessThanOrEqual(4000)
  }
})

// Some are wrong at once, others grow: the nested loops would make nearly 100 million passes, and
// 40 doublings of two characters would give 2^41. The last asks nine times, but renderTemplate
// refuses the fourth response.
test.each([
  '{% if title %}open',
  '{% include "/etc/passwd" %}',
  '{{ title.toUpperCase() }}',
  '{% for x of tags %}{% endfor %}',
  '{% endif %}',
  '{{ range.constructor("return process")() }}',
  '{{ range(1000000000) }}',
  '{% for a in range(9999) %}{% for b in range(9999) %}.{% endfor %}{% endfor %}',
  '{% macro again() %}{{ again() }}{% endmacro %}{{ again() }}',
  '{% set n = namespace(s="ab") %}{% for i in range(40) %}{% set n.s = n.s ~ n.s %}{% endfor %}',
  '{% for i in range(9) %}{% set answer = response() %}{% endfor %}',
])('%s is refused', async (template) => {
  await expect(renderTemplate(template, values, { respond: async () => '' })).rejects.toThrow(
    TemplateError,
  )
})

test('a response answers the text before it, and is text, not template', async () => {
  // At response() the text so far becomes the question and leaves the result. The template then
  // starts anew with the answer at hand, so "Then:" and what follows remain.
  const text = await renderTemplate(
    'About {{ title }}{% if tags %}?{% set answer = response() %}Then: {% endif %}{{ answer }}',
    values,
    { respond: async (asked) => `<${asked}> {{ title }}` },
  )
  expect(text).toBe('Then: <About A Queue Is a Promise?> {{ title }}')
})

// Forty cheap steps double a nested list, and tojson then has to write 2^40 ones in a single step.
// In the other case 23 doublings make 16,777,216 characters, and 99 copies need more than 640
// megabytes even at a byte each. Its patience of ten minutes exceeds the test's two, so the memory
// limit has to end it.
test.each([
  [
    'time',
    '{% set n = namespace(a=[1]) %}{% for i in range(40) %}{% set n.a = [n.a, n.a] %}{% endfor %}{{ n.a | tojson }}',
    300,
  ],
  [
    'memory',
    '{% set n = namespace(s="ab", all=[]) %}{% for i in range(23) %}{% set n.s = n.s ~ n.s %}{% endfor %}{% for i in range(99) %}{% set n.all = n.all + [n.s | upper] %}{% endfor %}',
    600_000,
  ],
])(
  'a single step that takes all %s is ended, and the next template is filled in',
  async (_, template, patienceMs) => {
    const hostile = renderTemplate(template, values, { patienceMs })
    // Ordered before the first has failed, so it must get its answer in spite of that end.
    const next = renderTemplate('{{ title }}', values)
    await expect(hostile).rejects.toThrow('The template takes too much time or memory.')
    expect(await next).toBe(values.title)
  },
  120_000,
)
