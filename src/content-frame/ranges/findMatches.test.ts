// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { findMatches } from '#/content-frame/ranges/findMatches'

// Each row holds a query, the markup of one paragraph and the passages to be found, in document
// order. 'map ' loses the blank at its end and so is found before a comma, while ' map ' keeps the
// one in front. It also finds the beginning of 'maps', since the pattern asks for no end of a
// word. An empty list means that nothing may match.
test.each([
  ['before the  spring', 'Long before\n    the&nbsp;spring.', ['before\n    the\u00a0spring']],
  ['map ', 'A map, a map.', ['map', 'map']],
  [' map ', 'A map, maps', [' map', ' map']],
  ['a\u00a0b', 'a b, a\nb, ab', ['a b', 'a\nb']],
  [`"don't"`, '“Don’t” and "don\'t"', ['“Don’t”', '"don\'t"']],
  ['“', 'say "no"', ['"', '"']],
  ['wärmepumpe', 'Wärme&shy;pumpe', ['Wärme\u00adpumpe']],
  ['Wärme\u00adpumpe', 'Wärmepumpe', ['Wärmepumpe']],
  ['\u00ad', 'Pumpe', []],
  ['図書館の地下', '図書館&#8203;の&#8203;地下', ['図書館\u200bの\u200b地下']],
  ['בשנת 2024 נפתח', 'בשנת &lrm;2024&rlm; נפתח', ['בשנת \u200e2024\u200f נפתח']],
  ['2024年a社', '２０２４年Ａ社', ['２０２４年Ａ社']],
  ['８０％', '80%', ['80%']],
  ['a-b 1-2', 'a\u2011b 1–2', ['a\u2011b 1–2']],
  ['2x4', '2×4, 2X4', ['2×4', '2X4']],
  ['co2', 'CO₂, CO2', ['CO₂', 'CO2']],
  ['(a+b)?', 'aab (a+b)?', ['(a+b)?']],
  ['find', '<b>f</b>ind', []],
  ['café', 'cafe\u0301, café', ['cafe\u0301', 'café']],
  ['cafe\u0301', 'café', ['café']],
  ['ano pasado', 'El año pasado, an\u0303o pasado', ['año pasado', 'an\u0303o pasado']],
  ['México', 'Mexico', ['Mexico']],
  ['da nang', 'Đà Nẵng', ['Đà Nẵng']],
  ['αθηνα', 'Η Αθήνα', ['Αθήνα']],
  ['мои', 'мой, мои', ['мои']],
  // One letter, or a letter and its dot.
  ['\u09b9\u09df', '\u09b9\u09df, \u09b9\u09af\u09bc', ['\u09b9\u09df', '\u09b9\u09af\u09bc']],
  ['\u092c\u0921\u093c\u0947', '\u092c\u095c\u0947', ['\u092c\u095c\u0947']],
  ["o'zbek", 'Oʻzbekiston', ['Oʻzbek']],
  ['השמים', 'אֵת הַשָּׁמַיִם', ['הַשָּׁמַיִם']],
  ['الكِتاب', 'الكتاب، الكِتابُ', ['الكتاب', 'الكِتابُ']],
  ['צה"ל', 'צה״ל', ['צה״ל']],
  ['istanbul', 'İstanbul, ISTANBUL', ['İstanbul', 'ISTANBUL']],
  ['kadın', 'KADIN', ['KADIN']],
  ['елка', 'Ёлка', ['Ёлка']],
  ['ёлка', 'елка, е\u0308лка', ['елка', 'е\u0308лка']],
  ['اسلام', 'الإسلام', ['إسلام']],
  ['میخواهند', 'می‌خواهند، میخواهند', ['می‌خواهند', 'میخواهند']],
  ['آن‌ها', 'آن‌ها، آنها', ['آن‌ها', 'آنها']],
  ['14', '١٤ ۱۴ 14', ['١٤', '۱۴', '14']],
  ['۱۴', '١٤ ۱۴ 14', ['١٤', '۱۴', '14']],
  ['東京の駅', '<ruby>東<rt>とう</rt>京<rt>きょう</rt></ruby>の駅前', ['東とう京きょうの駅']],
  ['きょう', '<ruby>東<rt>とう</rt>京<rt>きょう</rt></ruby>、きょう', ['きょう', 'きょう']],
])('%j in %j', (query, html, matches) => {
  // Parsed as markup, so that entities become characters and tags cut the text into several nodes.
  // It replaces the paragraph of the row before.
  document.body.innerHTML = `<p>${html}</p>`
  // A range turned into a string gives the page's own characters, so the lists are spelled as the
  // document is, soft hyphens and small readings included, and not as the query.
  expect(findMatches(query, document.body).map(String)).toEqual(matches)
})
