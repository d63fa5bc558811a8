/*
 * Puts together, at load, the template strings that `promptSet` lists and runPrompt later renders
 * with the values of getPromptValues. Two languages are mixed: `${...}` is filled in once by
 * TypeScript, while `{{ }}` and `{% %}` stay in the string until a document is at hand. Small
 * constants and functions return pieces of template source, which the exported prompts nest in one
 * another, so each piece must be declared above its first use. Where a template calls
 * `response()`, the model is asked midway and the rest of the template builds on its answer.
 */
import { MOST_TOKENS } from './textFilters'

/**
 * The words of the built-in prompts. An answer becomes a note as it is, so each asks for plain text
 * without a preamble. Apps replace an `input("...")` up to the last `")` of its line, so it stands alone.
 */

const quoted = (text: string) => `"""\n${text}\n"""`

/**
 * A missing author arrives as an empty string, which drops the " by ..." part and leaves the
 * quoted title alone. It is used in the middle of sentences, so it has no full stop.
 */
const work = `"{{ document.title }}"{% if document.author %} by {{ document.author }}{% endif %}`

/**
 * Used alone where the prompt settles the language in another way, such as that of the question or
 * a translation's target; `inItsLanguage` would contradict those.
 */
const plainly = 'Write plain text, without a heading or a preamble.'
const inItsLanguage = `Write in the language of the text. ${plainly}`

/** Of paragraphs that can stand for a long text. Some are lists, or lines without any. */
const FEWEST_TOKENS = 500

/**
 * The excerpt is template source, not finished text, and is evaluated only in the else branch. A
 * text of exactly MOST_TOKENS still goes in whole. The quotes stand around both branches.
 */
const wholeOr = (excerpt: string) =>
  quoted(
    `{% if (document.content | count_tokens) <= ${MOST_TOKENS} %}{{ document.content }}{% else %}${excerpt}{% endif %}`,
  )
/**
 * The doubled backslash leaves `\n` as two characters in the template, whose own string literal
 * then turns it into a line break. A single one would break the line inside that literal.
 */
const centralSentences = `{{ document.content | central_sentences | join("\\n") }}`
/**
 * Paragraphs are taken from the HTML, sentences from the plain content. Fourteen list items of 20
 * tokens make 280, which isn't above 500, so the sentences are used instead.
 */
const centralParagraphs = `{% set paragraphs = document.html | central_paragraphs(limit=14) %}{% if (paragraphs | count_tokens) > ${FEWEST_TOKENS} %}{{ paragraphs | join("\\n\\n") }}{% else %}${centralSentences}{% endif %}`

/**
 * Gives a bare expression without braces, so that it fits into a `set` as well as into a larger
 * expression. The query is source too: 'selection' means the variable, not the word. Passing a
 * narrowed text, as lookUpInText does with document_range, keeps later passages out of the search.
 */
const searchFor = (query: string, text = 'document.content') =>
  `${text} | lexical_search(query=${query}, document_order=true, tokens_before=100, tokens_after=150, limit=10)`
/**
 * A filter without its leading pipe, which callers write themselves. The [...] shows the model
 * where text was left out between two passages.
 */
const JOINED = 'join("\\n[...]\\n")'
/** A question may share no word with the text, such as one in another language. */
const searchOrCentral = (query: string) =>
  `{% set found = ${searchFor(query)} %}{% if found %}{{ found | ${JOINED} }}{% else %}${centralSentences}{% endif %}`

/** Who reads a book with a pen marks more than a model can take in. */
const highlightsWithNotes = `{% set marked -%}
{% for item in highlights -%}
- {{ item.content }}{% if item.note %} (my note: {{ item.note }}){% endif %}{% if item.tags %} (my tags: {{ item.tags | join(", ") }}){% endif %}
{% endfor -%}
{% endset -%}
{% if (marked | count_tokens) <= ${MOST_TOKENS} -%}
{{ marked }}
{%- else -%}
{{ highlights | map(attribute="content") | central_sentences | join("\\n") }}
{% set notes = highlights | map(attribute="note") | central_sentences(limit=12) -%}
{% if notes %}
My notes on it:
{{ notes | join("\\n") }}
{%- endif %}
{%- endif %}`

/**
 * Needs one model call, as there is no `response()`. The limit of 80 words normally keeps the
 * answer well under the 1000 characters at which runAutomaticPrompts cuts a summary.
 */
const summary = (
  excerpt: string,
) => `This is ${work}{% if document.domain %}, from {{ document.domain }}{% endif %}, or its central parts:
${wholeOr(excerpt)}

Summarize it in three short sentences, 80 words at most. Give its main point first, then what that rests on. State the ideas themselves instead of reporting that the author discusses them, and add nothing of your own. ${inItsLanguage}`

/**
 * The two differ only in what stands for a text that is too long: whole paragraphs here, single
 * sentences in the manual one.
 */
export const summarize = summary(centralParagraphs)
export const summarizeManually = summary(centralSentences)

/**
 * pickTags adds `tags` to the values and relies on this form of answer: it splits at commas, drops
 * names of more than four words and keeps three at most. With 350 known tags the model sees the
 * first 200, but its answer is still matched against all of them.
 */
export const tag = `This is ${work}{% if document.domain %}, from {{ document.domain }}{% endif %}, or its central parts:
${wholeOr(centralSentences)}

Choose one to three tags under which a reader would look for it in a year's time. A tag is a broad subject of one or two words.
{% if tags -%}
Prefer the tags that the reader has already, where one fits: {{ tags[:200] | join(", ") }}.
{% endif -%}
Tags of the right breadth are: technology, science, history, politics, business, health, psychology, nature, art, travel, cooking, writing.

Answer with the tags alone, separated by commas.`

/**
 * `selection` is a string, so the sentence comes from a separate value whose key is literally
 * 'selection.sentence'. It falls back to the selection itself when no sentence is found.
 */
export const define = `Write a dictionary entry for "{{ selection }}" in the sense that it has in this sentence:
${quoted('{{ selection.sentence }}')}

On the first line give its base form and its part of speech. On the second define it in one sentence, in simpler words than itself. On the third use it in a short example of your own. ${inItsLanguage}`

/**
 * The model gets only the sentence and no passages from the document, so the entry rests on its
 * own knowledge; hence the request to admit when it has none.
 */
export const lookUp = `Write a short encyclopedia entry on "{{ selection }}" as it is meant in this sentence:
${quoted('{{ selection.sentence }}')}

In 80 words at most, say what or who it is, when and where it belongs, and why it matters. If you don't know it, say so instead of guessing. ${inItsLanguage}`

/** What becomes of somebody must not be given away; what a term means is often said after its first mention. */
export const lookUpInText = `In this sentence from ${work}, is "{{ selection }}" a character, a place or a term?
${quoted('{{ selection.sentence }}')}

Answer with one word: character, place or term.
{% set kind = response() | trim | lower -%}
{% set end = 100 if "term" in kind else highlight.position -%}
I am reading ${work} and have come to "{{ selection }}" in this paragraph:
${quoted('{{ selection.paragraph }}')}

These passages of the text mention it:
${quoted(`{{ (${searchFor('selection', 'document.content | document_range(0, end)')} | ${JOINED}) or selection.paragraph }}`)}

{% if "character" in kind -%}
Remind me who this is: their role, how they stand to the others, and how they first appear.
{%- elif "place" in kind -%}
Remind me what place this is, where it lies, and what happens there.
{%- else -%}
Explain what the author means by it, and what part it plays in the argument.
{%- endif %} Use these passages alone, give away nothing that happens after my paragraph, and keep to 80 words. ${inItsLanguage}`

/**
 * Two model calls: the first sorts the question and proposes search words, the second answers. The
 * added "|" guarantees two parts to unpack: "TEXT" alone becomes "TEXT|" and gives empty terms,
 * while "WORLD | a b c d e" gains a third part that [:2] cuts off. Without a usable first answer
 * the search still has the question and the selection, and the prompt takes the branch that
 * answers from the text.
 */
const ask = (context: string) => `{% set question = input("What would you like to know?") -%}
A reader of ${work} asks: {{ question }}
${context}

Does the answer lie in the text (TEXT) or in general knowledge (WORLD)? And which five words would find the passages that bear on it? Answer in one line, like this: TEXT | word word word word word
{% set kind, terms = (response() ~ "|").split("|")[:2] -%}
I am reading ${work}.
${context}

This is the text, or what bears on my question in it:
${wholeOr(searchOrCentral('terms ~ " " ~ question ~ " " ~ selection'))}

My question: {{ question or "What should I understand here?" }}

{% if "world" in (kind | lower) -%}
Answer from what you know, and say where the text agrees or differs.
{%- else -%}
Answer from the text. If it doesn't say, tell me so instead of guessing.
{%- endif %} Begin with the answer itself and keep to 120 words, in the language of my question. ${plainly}`

/**
 * Serves words and passages alike. The note of a selection without a stored highlight is empty, so
 * its line disappears, and the `{%-` takes the line break before it along.
 */
export const askAboutSelection = ask(`It is about "{{ selection }}" in this paragraph:
${quoted('{{ selection.paragraph }}')}
{%- if highlight.note %}
The note on it so far: {{ highlight.note }}
{%- endif %}`)

/**
 * Here the selection is normally empty, so the search runs on the proposed terms and the question.
 */
export const askAboutDocument = ask(`Its summary: {{ document.summary or "(none)" }}
{%- if document.note %}
The note on it so far: {{ document.note }}
{%- endif %}`)

/**
 * The language is set once and used twice below, so a user has a single line to edit. The `{#`
 * remark is not part of the rendered prompt.
 */
export const translateWord = `{# For another language, change the next line. #}
{%- set language = "Spanish" -%}
Translate "{{ selection }}" into {{ language }}, in the sense that it has in this sentence:
${quoted('{{ selection.sentence }}')}

Give the translation on the first line and the whole sentence in {{ language }} on the second. ${plainly}`

export const translatePassage = `{# For another language, change the next line. #}
{%- set language = "Spanish" -%}
Translate this passage into {{ language }} as a good literary translator would, keeping its tone and its paragraphs:
${quoted('{{ selection }}')}

Answer with the translation alone.`

/**
 * A passage of exactly 150 tokens still gets the short treatment. The sentence after the `endif`
 * applies to both branches.
 */
export const simplify = `Explain this passage to a bright twelve-year-old:
${quoted('{{ selection }}')}

{% if (selection | num_tokens) > 150 -%}
Say its point in one sentence, then go through its steps in five short ones at most.
{%- else -%}
Say it again in one or two short sentences, then give an example from everyday life.
{%- endif %} Use common words and keep the meaning. ${inItsLanguage}`

/**
 * The first answer is set into the middle of a sentence, so it is trimmed; an empty one gives
 * "Take me deeper into its main idea". The passage is quoted again for the second question.
 */
export const elaborate = `Which one idea in this passage most deserves a closer look?
${quoted('{{ selection }}')}

Name it in ten words at most.
{% set topic = response() | trim -%}
I have marked this passage:
${quoted('{{ selection }}')}

Take me deeper into {{ topic or "its main idea" }}. In one paragraph of 150 words at most, give the background that the passage takes for granted, one concrete example, and the strongest objection. Don't repeat the passage. ${inItsLanguage}`

/**
 * `here` is a percentage, and everything quoted as already read ends there. If that part is too
 * long, 40 central sentences stand for it, followed by its last 4000 characters word for word. The
 * last five highlights are taken first and then filtered by position, so fewer may be listed.
 * "nonfiction" contains "fiction", which is why the test also excludes "non"; an empty answer
 * counts as nonfiction.
 */
export const pickUp = `Is ${work} fiction or nonfiction? It begins:
${quoted('{{ document.content[:600] }}')}

Answer with one word.
{% set kind = response() | trim | lower -%}
{% set here = highlight.position -%}
{% set before = document.content | document_range(0, here) -%}
I am coming back to ${work} ({{ document.length }} words) after a break, {{ here | int }}% of the way through. This is what I have read, or the central parts of it:
${quoted(`{% if (before | count_tokens) <= ${MOST_TOKENS} %}{{ before }}{% else %}{{ before | central_sentences(limit=40) | join("\\n") }}\n[...]\n{{ before[-4000:] }}{% endif %}`)}

What I marked last:
{% for item in highlights[-5:] -%}
{% if item.position <= here %}- {{ item.content }}
{% endif -%}
{% endfor %}
I stopped at "{{ highlight.content }}", in this paragraph:
${quoted('{{ selection.paragraph }}')}

{% if "fiction" in kind and "non" not in kind -%}
Remind me who matters, what has happened, and what scene I am in.
{%- else -%}
Remind me of the argument so far, and of the point that is being made where I stopped.
{%- endif %} Give away nothing that comes later, and keep to 120 words. ${inItsLanguage}`

/**
 * `reach` is about 300 words as a percentage: with 9,999 words it is 3, so a passage at 50 gets
 * the text from 47 to 53. The added 1 prevents a division by zero, and in short texts the bounds
 * run past 0 and 100. Running it again on a highlight whose note begins with "Q:" asks for the
 * answer instead; only the note's first line is read, so the question must stay on one line.
 */
export const quiz = `{% set here = highlight.position -%}
{% set reach = 30000 / (document.length + 1) -%}
I have marked this passage in "{{ document.title }}":
${quoted('{{ selection }}')}

The text around it:
${quoted('{{ document.content | document_range(here - reach, here + reach) }}')}

{% if highlight.note.startswith("Q:") -%}
You asked me this about it:
{{ highlight.note.split("\\n")[0] }}

Now give the answer, in two sentences at most, beginning with "A: ".
{%- else -%}
Ask me one question that tests whether I have understood the passage, not whether I remember its words. It must make sense without the passage and must not hint at its answer. Write the question alone, on one line, beginning with "Q: ".
{%- endif %} Write in the language of the text.`

export const askQuestions = `This is ${work}, or its central parts:
${wholeOr(centralParagraphs)}

Write three questions to keep in mind while reading it: one that tests its weakest assumption, one that carries its idea into another field, and one that turns it on the reader's own life. Each must be particular to this text and fit in one sentence. Number them. ${inItsLanguage}`

/**
 * Notes and highlights are preferred as the source, with the document's central sentences in their
 * place when nothing is marked. An empty purpose leaves its line out.
 */
export const takeAways = `{% set purpose = input("How does this relate to your work or life?") -%}
I have read ${work}.
{% if purpose %}Why it matters to me: {{ purpose }}
{% endif -%}
{% if highlights -%}
What I marked:
${highlightsWithNotes}
{% else -%}
Its central sentences:
${quoted(centralSentences)}
{% endif %}
Under "Takeaways:" list the three ideas that matter most for me, one sentence each. Under "To do:" list up to three things that I could do this week because of them, each beginning with a verb. Give most weight to my own notes, and invent nothing. Write plain text with a dash before each item.`

/**
 * Without a summary, 15 central sentences take its place, joined by spaces because they continue a
 * line.
 */
export const blurb = `{% set insight = input("Your key insight, in a few words?") -%}
I want to recommend ${work} in my newsletter.
Its summary: {{ document.summary or (document.content | central_sentences(limit=15) | join(" ")) }}
{% if insight %}What I took from it: {{ insight }}
{% endif -%}
{% if highlights -%}
What I marked:
${highlightsWithNotes}
{% endif %}
Draft one paragraph of 90 words at most, in the first person. Open with the insight, name title and author, quote at most one of the marked passages word for word, and end with who should read it. No superlatives. ${plainly}`

/**
 * The first line must stay identical to NO_MODEL_MARKER: runPrompt looks for it in the template
 * and then returns the rendered JSON list with an empty answer, without a final call to the model.
 */
export const highlight = `{# nowisp #}
{{ document.html | central_paragraphs | tojson }}`

/**
 * Doesn't use wholeOr, which measures the document, whereas here the selection is what may be too
 * long. The names in the remark are keys from getPromptValues and have to change with them.
 */
export const custom = `{# Write your own request in place of the last line. You can use document.title, .author, .content, .summary and .note; selection, selection.sentence and selection.paragraph; and highlights. -#}
This is from "{{ document.title }}":
${quoted(`{% if (selection | count_tokens) > ${MOST_TOKENS} %}{{ selection | central_sentences | join("\\n") }}{% else %}{{ selection }}{% endif %}`)}

Tell me what is worth remembering about it.`
