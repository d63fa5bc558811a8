/*
 * Compares the two forms of the document schema, the server's and the device's.
 */
import { expect, test } from 'vitest'
import { documentsSchema } from '#/database/schemas/documentsSchema'

test('the server’s form of the schema has real booleans and nothing of the device', () => {
  const { properties, required } = documentsSchema.getServerSideSchema()
  expect(properties.is_virtual).toEqual({ type: 'boolean' })
  expect(properties).not.toHaveProperty('localOnly')
  expect(properties).not.toHaveProperty('lastSeenStatusUpdateAt')
  // The device's form also requires `localOnly`; a name left here without its property would make
  // each synced record fail.
  expect(required).toEqual(['category', 'saved_at'])
  expect(documentsSchema.getSchema().documents.schema.properties).toHaveProperty('localOnly')
})
