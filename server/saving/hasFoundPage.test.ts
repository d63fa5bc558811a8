/*
 * Checks both answers of hasFoundPage on pairs of a link and the address it ended at. The first
 * table holds pairs that count as the same page, the second those where a list, a front page or a
 * sign-in came instead. What is expected depends on whether the link itself has words or a year
 * that the address can be held against.
 */
import { expect, test } from 'vitest'
import { hasFoundPage } from './hasFoundPage'

/**
 * The last part, "click", is a single word and there is no year, so nearly any address on another
 * host will do, unless it is a front page or a sign-in.
 */
const counted = 'https://click.letter.example/track/click?u=5f2c&id=a81'
const named = 'https://blog.harbour.example/2012/04/how-we-store-a-billion-photos'
const article = 'https://harbour.example/boats'

test.each([
  [counted, article],
  [counted, 'https://money.example/best-savings-accounts-2024'],
  [counted, 'https://harbour.example/why-consent-matters.html'],
  ['https://link.harbour.example/click/33881.1/aHR0cHM6-Ly9o_YXI', article],
  ['https://letter.example/redirect/3f2a1b4c-9d10-4e5f-8a6b-7c8d9e0f1a2b', article],
  ['https://letter.example/c/81/4711', 'https://harbour.example/a-new-boat'],
  ['https://short.example/3xYz', article],
  ['https://short.example/boat-talk', 'https://harbour.example/how-the-lamps-went-out'],
  ['https://letter.example/t/r-l-tdjhikl-yhkjtlhdt-r/', 'https://harbour.example/how-we-row'],
  ['https://short.example/gAbc-dEf', article],
  ['https://harbour.example/2012/04/boats.html?m=1', 'https://harbour.example/2012/04/boats.html'],
  [named, 'https://harbour.example/blog/How-we-store-a-billion-photos/'],
  ['https://feeds.example/~/81/0/harbour~how-we-row.html', 'https://harbour.example/how-we-row'],
  ['https://guard.example/v3/__https://a.example/2024/05/row/__;!!a8B$', 'https://a.example/row'],
  ['http://harbour.example/a?id=7&utm_source=x', 'https://www.harbour.example/a/?id=7'],
  ['https://harbour.example/index.html', 'https://harbour.example/'],
])('%s has led to its page %s', (link, address) => {
  expect(hasFoundPage(link, address)).toBe(true)
})

// Only the path of the address is searched for the name, so a search page with the headline in its
// query fails. "/archives/000123.html" fails at "/news/" because a numbered link should not end at
// a section without digits or hyphens.
test.each([
  [named, 'https://harbour.example/blog/'],
  [named, 'https://domains.example/profile?d=harbour.example'],
  [named, 'https://harbour.example/search?q=how-we-store-a-billion-photos'],
  ['https://blog.harbour.example/2012/04/photos.html', 'https://harbour.example/blog/'],
  ['https://blog.harbour.example/%E5%86%99%E7%9C%9F', 'https://harbour.example/blog/'],
  ['https://harbour.example/archives/000123.html', 'https://www.harbour.example/news/'],
  ['https://blog.harbour.example/?p=123', 'https://harbour.example/blog/'],
  ['https://harbour.example/?p=123', 'https://harbour.example/'],
  ['https://harbour.example/story.php?id=7', 'https://harbour.example/story.php'],
  ['https://harbour.example/boats', 'https://www.harbour.example/page-not-found'],
  ['https://harbour.example/old', 'https://harbour.example/new'],
  [counted, 'https://harbour.example/'],
  [counted, 'https://harbour.example/gdpr-consent/?next=boats'],
  [counted, 'https://login.harbour.example/?next=boats'],
  [counted, 'https://harbour.example/authwall?to=boats'],
  [counted, 'https://harbour.example/users/sign_in'],
])('%s has not led to its page but to %s', (link, address) => {
  expect(hasFoundPage(link, address)).toBe(false)
})
