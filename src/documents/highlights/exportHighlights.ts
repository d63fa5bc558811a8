import { getServerBaseUrl, requestWithAuth } from '#/foundations/network/requests'
import { globalState } from '#/store/state/globalState'

/** Filled in by the server. */
export const DEFAULT_EXPORT_TEMPLATE = `# {{ title }}

## Metadata
- Author: {{author}}
- Category: {{category}}
{% if document_note -%}
- Document Note: {{document_note}}
{% endif -%}
{% if tags -%}
- Document Tags: {% for tag in tags %}{{tag}} {% endfor %}
{% endif -%}
{% if url -%}
- URL: {{url}}
{% endif -%}

## Highlights
{% for highlight in highlights %}
{{highlight.content}}
{% if highlight.note -%}Note: {{highlight.note}}
{% endif -%}
{% if highlight.tags -%}Tags: {% for tag in highlight.tags %}{{tag}} {% endfor %}
{% endif -%}
{% endfor %}
`

/** A document and its highlights as Markdown, or as the person's own template has it. */
export async function exportHighlights(docId: string): Promise<string> {
  const { exportClipboardTemplate } = globalState.getState().persistent.settings
  const url = `${getServerBaseUrl()}/ombrel/api/export_document/${encodeURIComponent(docId)}`
  const response = await requestWithAuth(url, {
    method: 'POST',
    credentials: 'include',
    mode: 'cors',
    body: exportClipboardTemplate ?? DEFAULT_EXPORT_TEMPLATE,
  })
  // Phones read an answer that breaks off as far as it came. Only the stream behind a copy tells of the failure.
  return response.clone().text()
}
