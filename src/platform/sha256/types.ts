/** The SHA-256 hash of a text's UTF-8 form, in hexadecimal digits. */
export type Sha256 = (text: string) => Promise<string>
