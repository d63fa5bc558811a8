/** With `input("label")` a template asks the person for a text before it is sent. */
const INPUT_MARKER = /input\("(.+)"\)/

export const getInputLabel = (template: string | undefined): string | undefined =>
  template?.match(INPUT_MARKER)?.[1]

/** By a function, so that a typed "$&" stays what it is. */
export const fillInput = (template: string, text: string): string =>
  template.replace(INPUT_MARKER, () => JSON.stringify(text))
