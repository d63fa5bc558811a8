/*
 * Pins down the initials on the avatar and the checks on a new email address.
 */
import { expect, test } from 'vitest'
import { getAvatarInitials } from '#/settings/account/getAvatarInitials'
import { findMistakeInNewEmail, validateEmail } from '#/settings/account/validateEmail'

// A missing name falls back to "A", and three words give just two initials. The fifth name starts
// with a letter of two UTF-16 units, which must not be cut in half.
test.each([
  [undefined, 'A'],
  ['', 'A'],
  ['noor', 'N'],
  ['mary ann evans', 'MA'],
  ['𐐨da', '𐐀'],
  ['  ', ' '],
])('the initials of %j are %j', (name, initials) => {
  expect(getAvatarInitials(name)).toBe(initials)
})

test.each([
  ['Ada.Byron+news@Mail.Example', true],
  ['"ada at home"@mail.example', true],
  ['ada@[10.0.0.1]', true],
  ['ada..byron@mail.example', false],
  ['ada@mail', false],
  ['ada@mail.e', false],
  ['ada@mail.example ', false],
  ['ada@mail.example, bo@mail.example', false],
])('%j is an address: %s', (text, isValid) => expect(validateEmail(text)).toBe(isValid))

// Shows the order of the checks: empty, then unequal, then malformed. Upper and lower case count
// as different.
test.each([
  ['', 'a@b.example', 'Enter your new email'],
  ['nonsense', '', 'Email addresses must match'],
  ['A@b.example', 'a@b.example', 'Email addresses must match'],
  ['nonsense', 'nonsense', 'Enter correct email address'],
  ['a@b.example', 'a@b.example', undefined],
])('%j, repeated as %j: %s', (email, repeated, mistake) => {
  expect(findMistakeInNewEmail(email, repeated)).toBe(mistake)
})
