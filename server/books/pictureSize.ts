/** Width and height of a PNG, GIF or JPEG, from its first bytes. */
export function pictureSize(bytes: Uint8Array): { width: number; height: number } | undefined {
  const data = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  if (data.length > 24 && data.readUInt32BE(0) === 0x89504e47) {
    return { width: data.readUInt32BE(16), height: data.readUInt32BE(20) }
  }
  if (data.length > 10 && data.toString('latin1', 0, 3) === 'GIF') {
    return { width: data.readUInt16LE(6), height: data.readUInt16LE(8) }
  }
  if (data.length > 4 && data.readUInt16BE(0) === 0xffd8) {
    return jpegSize(data)
  }
  return undefined
}

/** A JPEG is a row of segments; the one that begins a frame holds its size. */
function jpegSize(data: Buffer): { width: number; height: number } | undefined {
  for (let position = 2; position + 9 < data.length && data[position] === 0xff; ) {
    const marker = data[position + 1]!
    const isFrame = marker >= 0xc0 && marker <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(marker)
    if (isFrame) {
      return { width: data.readUInt16BE(position + 7), height: data.readUInt16BE(position + 5) }
    }
    position += 2 + data.readUInt16BE(position + 2)
  }
  return undefined
}
