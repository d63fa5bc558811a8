import { expect, test } from 'vitest'
import { renderTemplate, TemplateError } from './renderTemplate'

const values = {
  title: 'A Queue Is a Promise',
  tags: ['software', 'work'],
  highlights: [
    { content: 'It will happen.', note: 'Really?', tags: [] },
    { content: 'It will happen once.', tags: ['quotes'] },
  ],
}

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
  ['{{ constructor }}{{ title.constructor.name }}', ''],
])('%j gives %j', (template, text) => {
  expect(renderTemplate(template, values)).toBe(text)
})

test.each([
  '{% if title %}open',
  '{% include "/etc/passwd" %}',
  '{{ title.toUpperCase() }}',
  '{% for x of tags %}{% endfor %}',
  '{% endif %}',
])('%s is refused', (template) => {
  expect(() => renderTemplate(template, values)).toThrow(TemplateError)
})
