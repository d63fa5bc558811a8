import { File } from 'expo-file-system'

/** A local file as a part of a form. The phone's HTTP client reads it when the form is sent. */
export const makeFormPart = (uri: string, { name, type }: { name: string; type: string }): Blob =>
  ({ name, type, bytes: () => new File(uri).bytes() }) as unknown as Blob
