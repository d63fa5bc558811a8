/** At most `longest` long, and cut between words where there are any; never within an emoji. */
export const shorten = (text: string, longest: number): string =>
  text.length > longest
    ? `${text
        .slice(0, longest - 1)
        .replace(/[\ud800-\udbff]$/, '')
        .replace(/\s\S{0,20}$/, '')}…`
    : text
