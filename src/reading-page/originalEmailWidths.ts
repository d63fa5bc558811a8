/** Newsletters are laid out for wide windows. Whatever is wider than the screen becomes as wide as it. */

/** "max-width: 600px" becomes "max-width: 100%" when the limit is below 600. */
export function fitStyle(style: string, property: string, limit: number): string {
  if (!style.includes(property)) {
    return style
  }
  return style
    .split(';')
    .map((declaration) => {
      if (!declaration.includes(property) || declaration.includes('%')) {
        return declaration
      }
      const value = declaration.replace(`${property}:`, '').replaceAll('!important', '').trim()
      const pixels = value.includes('px') ? value.replace('px', '').trim() : ''
      return /^\d+$/.test(pixels) && Number(pixels) > limit
        ? declaration.replace(value, '100%')
        : declaration
    })
    .join(';')
}

type Attributes = Record<string, string>

export function fitStyles(attribs: Attributes, properties: string[], limit: number): Attributes {
  const { style } = attribs
  return style
    ? { ...attribs, style: properties.reduce((css, name) => fitStyle(css, name, limit), style) }
    : attribs
}

export function fitWidths(attribs: Attributes, limit: number): Attributes {
  const fitted = fitStyles(attribs, ['max-width', 'width'], limit)
  return Number.parseFloat(fitted['width'] ?? '') > limit
    ? { ...fitted, width: String(Math.floor(limit)) }
    : fitted
}

/** A picture that is narrower than its mail wants it, in a cell or on the screen, becomes lower as well. */
export function keepProportions(attribs: Attributes): Attributes {
  const { style = '' } = attribs
  const [width, height] = ['width', 'height'].map((name) => {
    const styled = new RegExp(`(?:^|;)\\s*${name}\\s*:\\s*([^;!]+)`, 'i').exec(style)?.[1]?.trim()
    // "width: 100%" says nothing of the shape.
    const size = styled && !(name === 'width' && styled.endsWith('%')) ? styled : attribs[name]
    return /^\d+(\.\d+)?(px)?$/.test(size ?? '') ? Number.parseFloat(size!) : 0
  })
  return width && height
    ? {
        ...attribs,
        style: `${style && `${style}; `}height: auto; aspect-ratio: ${width} / ${height}`,
      }
    : attribs
}
