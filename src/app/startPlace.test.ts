/*
 * Checks the route and the tab that the app starts with, one table row for each case.
 */
import { expect, test } from 'vitest'
import { getFirstRoute, getFirstTab } from '#/app/startPlace'

test.each([
  [false, true, 'Login'],
  [false, false, 'Login'],
  [true, true, 'LoggedInRootContainer'],
  [true, false, 'Onboarding'],
])('signed in %s, onboarded %s: %s', (isLoggedIn, isOnboarded, route) => {
  expect(getFirstRoute(isLoggedIn, isOnboarded)).toBe(route)
})

// Null becomes Library before the lookup, while 'currentlyReading' has no entry in the table and
// so ends at Home.
test.each([
  [null, 'Library'],
  ['', 'Library'],
  ['feed', 'Feed'],
  ['views', 'Search'],
  ['currentlyReading', 'Home'],
])('the start page %j is the tab %s', (defaultPage, tab) => {
  expect(getFirstTab(defaultPage)).toBe(tab)
})
