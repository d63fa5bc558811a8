/** Of an attribute. That with the sizes of a picture holds several. */
export const changeAddresses = (
  name: string,
  value: string,
  change: (address: string) => string,
): string =>
  /srcset/i.test(name)
    ? value.replace(/([^\s,]\S*[^\s,])(,|\s[^,]*|$)/g, (_, one, size) => change(one) + size)
    : change(value)
