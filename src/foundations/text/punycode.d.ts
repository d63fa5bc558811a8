/**
 * Declares the default export with toUnicode alone, so other calls won't compile.
 */
declare module 'punycode/punycode.js' {
  const punycode: { toUnicode(domain: string): string }
  export default punycode
}
