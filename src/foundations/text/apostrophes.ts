/** Phones type the first, books print the others. For a class of a regular expression. */
export const APOSTROPHES = "'\u2018\u2019\u201a\u201b\u05f3"
