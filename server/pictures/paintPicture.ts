import { mkdir, readFile, rename, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'
import { setImmediate } from 'node:timers/promises'
import { encodePng } from './encodePng'
import { palettes } from './palettes'
import { ASPECT, type Scene, scenes } from './scenes'

const HEIGHT = 400
const PICTURE_WIDTH = HEIGHT * ASPECT

/** Like "hills-dusk-7": what is on it, its colours, and which of many such pictures it is. */
export type PictureName = `${keyof typeof scenes}-${keyof typeof palettes}-${number}`

const painted = new Map<string, Promise<Buffer>>()
const PICTURES_KEPT = 200

/** Tests start a hundred servers: in this folder each picture is painted for all of them. */
const sharedFolder = process.env['PICTURE_FOLDER']

/** A PNG; nothing when there is no such picture. */
export async function paintPicture(name: string): Promise<Buffer | undefined> {
  const [sceneName = '', paletteName = '', seed = ''] = name.split('-')
  if (
    !Object.hasOwn(scenes, sceneName) ||
    !Object.hasOwn(palettes, paletteName) ||
    !/^\d{1,4}$/.test(seed)
  ) {
    return undefined
  }
  let picture = painted.get(name)
  if (!picture) {
    if (painted.size >= PICTURES_KEPT) {
      painted.clear()
    }
    const scene = scenes[sceneName as keyof typeof scenes](
      Number(seed),
      palettes[paletteName as keyof typeof palettes],
    )
    picture = sharedFolder ? paintOnce(`${sharedFolder}/${name}.png`, scene) : paint(scene)
    painted.set(name, picture)
  }
  return await picture
}

async function paintOnce(path: string, scene: Scene): Promise<Buffer> {
  try {
    return await readFile(path)
  } catch {
    const picture = await paint(scene)
    await mkdir(dirname(path), { recursive: true })
    // Renamed, so that nobody reads half a picture.
    const unfinished = `${path}.${process.pid}`
    await writeFile(unfinished, picture)
    await rename(unfinished, path)
    return picture
  }
}

/** Lets other requests through between rows: a list of documents asks for many pictures at once. */
async function paint(colourAt: Scene): Promise<Buffer> {
  const rgb = new Uint8Array(PICTURE_WIDTH * HEIGHT * 3)
  let place = 0
  for (let y = 0; y < HEIGHT; y += 1) {
    for (let x = 0; x < PICTURE_WIDTH; x += 1) {
      const [red, green, blue] = colourAt(x / HEIGHT, y / HEIGHT)
      rgb[place] = red
      rgb[place + 1] = green
      rgb[place + 2] = blue
      place += 3
    }
    if (y % 32 === 0) {
      await setImmediate()
    }
  }
  return encodePng(PICTURE_WIDTH, HEIGHT, rgb)
}
