/** A JSON schema of one field, with the platform's type list in place of a single type where needed. */
export interface FieldSchema {
  type?: string | string[]
  maxLength?: number
  minimum?: number
  maximum?: number
  multipleOf?: number
  items?: FieldSchema
  properties?: Record<string, FieldSchema>
  patternProperties?: Record<string, FieldSchema>
  additionalProperties?: boolean
  required?: string[]
  [BOOLEAN_MARKER]?: boolean
}

/** Marks a boolean that is stored as 0 or 1; writes and reads convert it. */
export const BOOLEAN_MARKER = 'x-auto-convert-value-to-and-from-boolean'

/** 2000-01-01. */
export const MIN_TIMESTAMP = 946684800000
/** 2100-01-01. */
export const MAX_TIMESTAMP = 4102444800000
/** Keeps publication dates back to the year 1440 above zero. */
export const GUTENBERG_OFFSET = 16725229521000

export const getString = (maxLength: number): FieldSchema =>
  Number.isFinite(maxLength) ? { type: 'string', maxLength } : { type: 'string' }

export const integer: FieldSchema = { type: 'integer' }

export const anyNumber: FieldSchema = { type: 'number' }

export const booleanInteger: FieldSchema = {
  type: 'integer',
  minimum: 0,
  maximum: 1,
  multipleOf: 1,
  [BOOLEAN_MARKER]: true,
}

export const ulidField: FieldSchema = getString(26)

export function getTimestamp({
  shouldAllowAnyTimeInPast = false,
  shouldAllowNull = false,
} = {}): FieldSchema {
  return {
    type: shouldAllowNull ? ['integer', 'null'] : 'integer',
    ...(shouldAllowAnyTimeInPast ? {} : { minimum: MIN_TIMESTAMP }),
    maximum: MAX_TIMESTAMP,
  }
}

export const getIndexableInteger = (
  minimum = 0,
  maximum: number = Number.MAX_SAFE_INTEGER,
): FieldSchema => ({ type: 'integer', minimum, maximum, multipleOf: 1 })

export const getIndexableTimestamp = (): FieldSchema => getIndexableInteger()

export const orType = (schema: FieldSchema, type: string): FieldSchema => ({
  ...schema,
  type: [schema.type ?? [], type].flat(),
})
