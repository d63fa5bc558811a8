/** As a browser does before an item of a list of this `type`. */
export function writeItemNumber(value: number, type = '1'): string {
  if (!/^[ai]$/i.test(type) || value < 1) {
    return `${value}`
  }
  const letters = type.toLowerCase() === 'i' ? writeRoman(value) : writeLetters(value)
  return type === type.toUpperCase() ? letters.toUpperCase() : letters
}

const writeLetters = (value: number): string =>
  value > 0
    ? writeLetters(Math.floor((value - 1) / 26)) + String.fromCharCode(97 + ((value - 1) % 26))
    : ''

const ROMAN = Object.entries({
  m: 1000,
  cm: 900,
  d: 500,
  cd: 400,
  c: 100,
  xc: 90,
  l: 50,
  xl: 40,
  x: 10,
  ix: 9,
  v: 5,
  iv: 4,
  i: 1,
})

function writeRoman(value: number): string {
  const [letters, worth] = ROMAN.find(([, it]) => it <= value) ?? ['', 0]
  return letters && letters + writeRoman(value - worth)
}
