/*
 * Computes pictures as functions from a place to a colour. A scene is first set up from a seed and
 * a palette, which fixes its layout, and the function it returns is then called for one pixel
 * after another. That function starts with a background and mixes layers over it from back to
 * front, with `inside` turning a signed distance into soft coverage. The random numbers are drawn
 * during the set-up, in a fixed order: another draw in between changes what the later ones decide,
 * and so the picture that a seed stands for.
 */
import { noise, roughNoise, seededRandom } from './noise'

export type Colour = readonly [red: number, green: number, blue: number]

/** From the sky, or the ground, to the darkest ink; the last is the accent. */
export type Palette = readonly [Colour, Colour, Colour, Colour, Colour]

/** The colour at a place: `x` from 0 to `ASPECT`, `y` from 0 at the top to 1. */
export type Scene = (x: number, y: number) => Colour

/**
 * The painter multiplies this by its height of 400 to get 640 columns, so the product has to stay
 * a whole number.
 */
export const ASPECT = 1.6

/** Width of one pixel's soft edge. */
const EDGE = 0.004

const clamp = (value: number) => Math.min(1, Math.max(0, value))

export function mix(from: Colour, to: Colour, share: number): Colour {
  // Callers rely on this clamp: they pass shares below 0 or above 1 where a layer should be absent
  // or full.
  const t = clamp(share)
  return [
    from[0] + (to[0] - from[0]) * t,
    from[1] + (to[1] - from[1]) * t,
    from[2] + (to[2] - from[2]) * t,
  ]
}

/** 1 where `distance` is negative, 0 where it is positive, soft between. */
const inside = (distance: number, edge = EDGE) => clamp(0.5 - distance / edge)

const distance = (x: number, y: number, centreX: number, centreY: number) =>
  Math.hypot(x - centreX, y - centreY)

export const scenes = {
  /** Ridges behind ridges, paler with the distance, under a low sun. */
  hills(seed: number, [sky, glow, far, near, accent]: Palette): Scene {
    const random = seededRandom(seed)
    const sunX = 0.3 + random()
    const sunY = 0.22 + random() * 0.2
    const sunSize = 0.05 + random() * 0.06
    const ridges = [0, 1, 2, 3, 4]
    // The painter goes row by row and asks for the same `x` in each row, so the costly outlines
    // are computed once per column.
    const tops = new Map<number, number[]>()
    // Since `y` grows downwards, subtracting noise lifts a ridge: 0.7 raises it by 0.105, while
    // 0.45 leaves it at its base. The offsets by `ridge` give the ridges different outlines.
    const topsAt = (x: number) =>
      ridges.map(
        (ridge) =>
          0.42 +
          ridge * 0.115 -
          (roughNoise(x * (1.4 + ridge * 0.3) + ridge * 7, ridge, seed, 4) - 0.45) * 0.42,
      )
    return (x, y) => {
      if (!tops.has(x)) {
        tops.set(x, topsAt(x))
      }
      let colour = mix(sky, glow, y * 1.5)
      const toSun = distance(x, y, sunX, sunY)
      colour = mix(colour, accent, 0.35 * Math.exp(-toSun * 5))
      // Negative within the disc. At 0.001 beyond its rim the coverage is 0.5 - 0.001 / 0.004 =
      // 0.25.
      colour = mix(colour, accent, inside(toSun - sunSize))
      // Far to near, so that a nearer ridge covers those behind it.
      tops.get(x)!.forEach((top, ridge) => {
        // Saves work above the ridge; the coverage there would be 0 anyway.
        if (y > top - EDGE) {
          // Haze thickens below the crest, up to a share of 0.5 on the farthest ridge and 0.1 on
          // the nearest.
          const haze = clamp((y - top) * 1.4) * (0.5 - ridge * 0.1)
          colour = mix(colour, mix(mix(far, near, ridge / 4), glow, haze), inside(top - y))
        }
      })
      return colour
    }
  },

  /** Open water under the moon. */
  sea(seed: number, [sky, glow, far, near, accent]: Palette): Scene {
    const random = seededRandom(seed)
    const horizon = 0.45 + random() * 0.12
    const moonX = 0.4 + random() * 0.8
    // The moon's radius is 0.07, so it stays at least 0.07 clear of the horizon.
    const moonY = horizon - 0.14 - random() * 0.16
    return (x, y) => {
      if (y < horizon) {
        // Noise that changes faster down than across makes long, flat clouds.
        const clouds = roughNoise(x * 1.6, y * 7, seed, 4)
        const colour = mix(mix(sky, glow, (y / horizon) ** 2), accent, clamp(clouds - 0.55) * 0.9)
        return mix(colour, accent, inside(distance(x, y, moonX, moonY) - 0.07))
      }
      // From 0 at the horizon to 1 at the bottom. It must not be negative, or the fractional power
      // below gives NaN.
      const depth = (y - horizon) / (1 - horizon)
      // Waves get wider towards the viewer, as the factor for `x` falls from 26 to 6, and the
      // power crowds them together near the horizon.
      const wave = noise(x * (26 - depth * 20), depth ** 0.6 * 46, seed)
      // A path of light below the moon that widens downwards, broken up because waves of 0.5 or
      // less reflect nothing.
      const glitter =
        Math.exp(-(((x - moonX) / (0.05 + depth * 0.22)) ** 2)) * clamp(wave * 3 - 1.5)
      return mix(mix(mix(far, near, depth), glow, clamp(wave - 0.62) * 0.8), accent, glitter * 0.9)
    }
  },

  /** Quarter circles, discs and bars on a grid. */
  shapes(seed: number, palette: Palette): Scene {
    const random = seededRandom(seed)
    const columns = 4 + Math.floor(random() * 3)
    const size = ASPECT / columns
    // One row more than there are columns is plenty: even 6 columns need just 4 rows, as the
    // picture is wider than high.
    const cells = Array.from({ length: columns * (columns + 1) }, () => ({
      kind: Math.floor(random() * 5),
      turn: Math.floor(random() * 4),
      ground: palette[Math.floor(random() * 5)]!,
      figure: palette[Math.floor(random() * 5)]!,
    }))
    return (x, y) => {
      // Keeps the right border, where the division gives `columns`, in the last cell.
      const column = Math.min(columns - 1, Math.floor(x / size))
      const row = Math.floor(y / size)
      const { kind, turn, ground, figure } = cells[row * columns + column]!
      let across = x / size - column
      let down = y / size - row
      // Each round is a quarter turn within the cell: 0.2, 0.1 becomes 0.9, 0.2.
      for (let turned = 0; turned < turn; turned += 1) {
        ;[across, down] = [1 - down, across]
      }
      // Distances are now in cells, so the soft edge has to be converted too.
      const edge = EDGE / size
      // The order matches `kind`, drawn from 0 to 4: a new figure needs a wider draw. The bars
      // triple `across`, hence their tripled edge.
      const covered = [
        inside(Math.hypot(across, down) - 1, edge),
        inside(distance(across, down, 0.5, 0.5) - 0.36, edge),
        inside(across + down - 1, edge),
        inside(Math.abs(Math.hypot(across, down) - 0.72) - 0.2, edge),
        inside(Math.abs(((across * 3) % 1) - 0.5) - 0.25, edge * 3),
      ][kind]!
      return mix(ground, figure, covered)
    }
  },

  /** A map of heights. */
  contours(seed: number, [paper, low, middle, ink, accent]: Palette): Scene {
    const levelAt = (x: number, y: number) => roughNoise(x * 1.9, y * 1.9, seed, 2) * 15
    return (x, y) => {
      const level = levelAt(x, y)
      const step = Math.floor(level)
      // How fast the level changes per unit of the picture, measured by a small step to the right
      // and one down.
      const slope = Math.hypot(levelAt(x + EDGE, y) - level, levelAt(x, y + EDGE) - level) / EDGE
      // Dividing by the slope turns a difference in level into a distance, so lines don't swell
      // where the ground is gentler: level 6.2 at slope 20 is 0.01 from its line. The minimum of 1
      // avoids dividing by 0 on flat ground.
      const toLine = Math.min(level - step, step + 1 - level) / Math.max(slope, 1)
      // Step 4 is halfway from `paper` to `low`; from step 8 on `middle` blends in, and `mix`
      // clamps the negative shares before that.
      const ground = mix(mix(paper, low, step / 8), middle, (step - 7) / 7)
      return mix(mix(ground, accent, step >= 10 ? 0.5 : 0), ink, inside(toLine - 0.001) * 0.6)
    }
  },

  /** Lit windows after dusk. */
  city(seed: number, [sky, glow, far, near, accent]: Palette): Scene {
    const random = seededRandom(seed)
    const rows = [0, 1, 2].map((depth) => {
      const houses: { left: number; right: number; top: number }[] = []
      // Starts left of the picture so that its border can cut through a house. About three in ten
      // houses are followed by a gap that shows what is behind.
      for (let left = -0.05; left < ASPECT; ) {
        const width = 0.07 + random() * 0.11
        houses.push({ left, right: left + width, top: 0.3 + depth * 0.16 + random() * 0.26 })
        left += width + (random() < 0.3 ? 0.02 : 0)
      }
      return houses
    })
    return (x, y) => {
      let colour = mix(sky, glow, y ** 1.4 * 1.3)
      rows.forEach((houses, depth) => {
        // The right wall is excluded, so a place where two houses touch belongs to one of them.
        const house = houses.find(({ left, right }) => x >= left && x < right)
        if (!house || y < house.top) {
          return
        }
        // Starts from the house's own colour, not from `colour`, and so hides the rows behind
        // along with their lit windows.
        colour = mix(mix(far, near, depth / 2), glow, clamp(y - 0.7) * 0.5)
        const column = (x - house.left) / 0.018
        const floor = (y - house.top) / 0.03
        // The pane is the right 65 % of a column and the lower 55 % of a floor. The strip under
        // the roof and the right wall stay dark.
        const isPane = column % 1 > 0.35 && floor % 1 > 0.45 && floor > 1 && house.right - x > 0.012
        // Whole numbers for column and floor give a pane one brightness all over.
        const light = noise(Math.floor(column) * 5.3 + depth, Math.floor(floor) * 3.7, seed)
        if (isPane && light > 0.58) {
          colour = mix(colour, accent, light * 0.95)
        }
      })
      return colour
    }
  },

  /** Trunks in the mist. */
  forest(seed: number, [sky, glow, far, near, accent]: Palette): Scene {
    const random = seededRandom(seed)
    // From 13 thin trunks at the back to 4 at the front, which are up to 4.9 times as wide.
    const layers = [0, 1, 2, 3].map((depth) =>
      Array.from({ length: 13 - depth * 3 }, () => ({
        x: random() * ASPECT,
        width: (0.006 + random() * 0.008) * (1 + depth * 1.3),
        lean: (random() - 0.5) * 0.08,
      })),
    )
    return (x, y) => {
      const mist = roughNoise(x * 2, y * 3, seed, 3)
      let colour = mix(mix(sky, glow, y * 1.1), accent, clamp(0.5 - distance(x, y, 0.9, 0.2)) * 0.7)
      layers.forEach((trunks, depth) => {
        const ground = 0.7 + depth * 0.08 + noise(x * 3, depth, seed) * 0.05
        const bark = mix(far, near, depth / 3)
        for (const trunk of trunks) {
          // Trunks lean about the middle of the picture's height, where `trunk.x` holds exactly.
          const aside = Math.abs(x - trunk.x - trunk.lean * (y - 0.5))
          // The widest trunk reaches about 0.082 to each side, so this skips no visible part.
          // Wider trunks need a higher limit.
          if (aside < 0.1) {
            colour = mix(colour, bark, inside(aside - trunk.width * (0.7 + y * 0.5)))
          }
        }
        // Painted after the trunks, to cover their feet.
        colour = mix(colour, mix(bark, glow, 0.25), inside(ground - y, 0.02))
        // Mist follows each layer, so the farthest trunks are veiled four times and the nearest
        // once.
        colour = mix(colour, glow, clamp(mist - 0.35) * 0.35)
      })
      return colour
    }
  },

  /** A world with its moon. */
  planet(seed: number, [sky, glow, far, near, accent]: Palette): Scene {
    const random = seededRandom(seed)
    const centreX = 0.5 + random() * 0.6
    const centreY = 0.5 + random() * 0.3
    const size = 0.26 + random() * 0.14
    return (x, y) => {
      const star = noise(x * 210, y * 210, seed)
      let colour = mix(near, sky, roughNoise(x * 1.3, y * 1.3, seed, 4) * 0.5)
      // Just the rare peaks of very fine noise show as stars: 0.96 gives a share of 0.42, and 0.93
      // none.
      colour = mix(colour, [255, 250, 235], clamp((star - 0.93) * 14))
      const toCentre = distance(x, y, centreX, centreY)
      // The glow is even within the disc, where the surface then covers it, and fades outside.
      colour = mix(colour, accent, 0.4 * Math.exp(-Math.max(0, toCentre - size) * 18))
      const bands = roughNoise(x * 1.2, (y + x * 0.25) * 9, seed + 3, 4)
      // Lit from the upper left: 0.75 at the centre, falling to 0 towards the lower right.
      const light = clamp(0.75 - ((x - centreX) * 1.1 + (y - centreY) * 0.7) / size)
      const surface = mix(
        near,
        mix(mix(far, glow, bands * 1.4), accent, clamp(bands - 0.55) * 2),
        light,
      )
      colour = mix(colour, surface, inside(toCentre - size))
      // About 1.57 radii from the planet's centre, so the two discs never touch.
      const toMoon = distance(x, y, centreX - size * 1.35, centreY - size * 0.8)
      return mix(
        colour,
        mix(glow, far, clamp((x - centreX + size * 1.4) * 9)),
        inside(toMoon - 0.035),
      )
    }
  },

  /** Leaves laid side by side. */
  leaves(seed: number, [paper, low, middle, ink, accent]: Palette): Scene {
    const random = seededRandom(seed)
    const leaves = Array.from({ length: 26 }, (_, index) => {
      const angle = random() * Math.PI * 2
      return {
        x: random() * ASPECT,
        y: random(),
        cos: Math.cos(angle),
        sin: Math.sin(angle),
        length: 0.16 + random() * 0.15,
        colour: [low, middle, ink, accent][index % 4]!,
      }
    })
    return (x, y) => {
      let colour = mix(paper, low, roughNoise(x * 3, y * 3, seed, 2) * 0.25)
      for (const leaf of leaves) {
        // Turns the place into the leaf's own axes, in units of its length: `along` runs from -1
        // to 1 between the tips, `aside` is the distance from the midrib.
        const along = ((x - leaf.x) * leaf.cos + (y - leaf.y) * leaf.sin) / leaf.length
        const aside = (-(x - leaf.x) * leaf.sin + (y - leaf.y) * leaf.cos) / leaf.length
        if (Math.abs(along) > 1) {
          continue
        }
        // Widest in the middle and 0 at the tips; halfway to a tip it is 0.255.
        const half = 0.34 * (1 - along * along)
        // The midrib, or slanting side veins, mirrored by the absolute value of `aside`.
        const vein =
          Math.abs(aside) < 0.016 || Math.abs(((along + Math.abs(aside) * 0.8) * 7) % 1) < 0.07
        const body = mix(leaf.colour, paper, vein ? 0.35 : aside > 0 ? 0.08 : 0)
        colour = mix(colour, body, inside(Math.abs(aside) - half, EDGE / leaf.length))
      }
      return colour
    }
  },
} satisfies Record<string, (seed: number, palette: Palette) => Scene>
