/** Web pages and feeds name their encoding in the answer's head or in their own first lines. */
export function decodeText(bytes: Buffer, charset?: string): string {
  const named =
    charset ??
    bytes
      .toString('latin1', 0, 2048)
      .match(/(?:charset|encoding)\s*=\s*["']?([\w-]+)/i)
      ?.at(1)
  try {
    return new TextDecoder(named).decode(bytes)
  } catch {
    // An unknown name: nearly everything is UTF-8.
    return bytes.toString('utf8')
  }
}
