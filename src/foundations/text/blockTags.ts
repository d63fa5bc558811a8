/**
 * A line of text ends at the edges of these; every other element stands inside a line. The server numbers the
 * paragraphs that it reads aloud by the same list.
 */
export const BLOCK_TAGS = new Set(
  `address article aside blockquote br caption center dd details div dl dt figcaption figure footer
  h1 h2 h3 h4 h5 h6 header hgroup hr li main nav ol p pre section summary table td th tr ul`.split(
    /\s+/,
  ),
)
