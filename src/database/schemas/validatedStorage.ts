import { Ajv } from 'ajv'
import { type RxStorage, wrappedValidateStorageFactory } from 'rxdb'

/** The schemas hold keys of the database platform and of our own beside those of JSON schema. */
const validators = new Ajv({ strict: false })

const wrapStorage = wrappedValidateStorageFactory((schema) => {
  const validate = validators.compile(schema)
  return (record) => (validate(record) ? [] : (validate.errors as never[]))
}, 'ajv')

/** Refuses records that don't fit the schema of their collection. */
export const withValidation = <Internals, Options>(storage: RxStorage<Internals, Options>) =>
  wrapStorage({ storage })
