/** Marked whole in the sample library: long, with styles, in paragraphs, in another script, with an emoji. */
export const commonplaceEntries = [
  'My grandfather mended clocks, and would not be hurried. He held that a clock which has stopped is at least honest, whereas one that runs a little fast tells you a small lie every hour and makes you grateful for it. When a customer asked how long the work would take, he said that it would take until it was finished; and when they asked what it would cost, he said that he would know by then. He lost a good deal of custom in this way, and was, I believe, the only contented man in the street, for he never in his life handed back a thing that he was ashamed of.',
  'Be **slow to copy** and *slower to cross out*; what seems *dull at **twenty** years* is often **the *whole* truth** at sixty.',
  'First the sentence pleases you.\n\nThen it troubles you.\n\nThen you take it for your own.',
  'Что написано пером, того не вырубишь топором.',
  'Plant a line in spring 🌱 and see what it has become by autumn 🍂.',
]
