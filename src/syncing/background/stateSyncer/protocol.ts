/** What the server is told of the form in which this app reads and writes the state. */
export const SCHEMA_VERSION = 10
export const IS_CHUNKING_SUPPORTED = true
