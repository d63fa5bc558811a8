/** How shades in PDFs are read and drawn: pieces of PDF.js, which `readPdfEngine.mjs` puts into it. */

/**
 * Browsers print a gradient that fades, repeats or turns as a program, which gives a colour for each place of the page,
 * however small the gradient is. One that leads along a line, or out from a point, becomes a gradient of PDF.js here:
 * that is drawn at once, and as sharp as the screen.
 */
export const PRINTED_GRADIENTS = String.raw`
const PRINTED_GRADIENT = /^\{(pop|dup mul exch dup mul add sqrt)\s+(dup truncate sub\s+dup 0 le \{1 add\} if\s+)?dup 0 le \{pop /;
function readProgram(dict) {
  const source = dict.get("Function");
  return source instanceof BaseStream ? source.getString() : "";
}
function readStops(dict, xref, resources, pdfFunctionFactory, ...caches) {
  const line = new Dict(xref);
  line.set("ShadingType", ShadingType.AXIAL);
  line.set("ColorSpace", dict.get("ColorSpace"));
  line.set("Coords", [0, 0, 1, 0]);
  // At 0 itself, one that repeats has its last colour.
  line.set("Domain", [1e-6, 1]);
  line.set("Extend", [true, true]);
  const getColor = pdfFunctionFactory.create(dict.getRaw("Function"));
  const create = () => ([place], _, color, start) => getColor([place, 0], 0, color, start);
  return new RadialAxialShading(line, xref, resources, { create }, ...caches).colorStops;
}
function makeGradient(dict, xref, resources, pdfFunctionFactory, globalColorSpaceCache, localColorSpaceCache) {
  const program = readProgram(dict);
  const [, way, isRepeated] = PRINTED_GRADIENT.exec(program) ?? [];
  const domain = dict.getArray("Domain");
  if (!way || dict.has("Matrix") || !isName(dict.get("ColorSpace"), "DeviceRGB") || !isNumberArray(domain, 4)) {
    return null;
  }
  const [left, right, bottom, top] = domain;
  const isRound = way !== "pop";
  const reach = isRound ? [0, Math.hypot(Math.max(-left, right), Math.max(-bottom, top))] : [left, right];
  const [start, end] = isRepeated ? [Math.floor(reach[0]), Math.ceil(reach[1])] : [0, 1];
  if (end - start > 2000) {
    return null;
  }
  // A list of many such cells has the same program for each.
  const known = pdfFunctionFactory.printedGradients ??= new Map();
  if (!known.has(program)) {
    known.set(program, readStops(dict, xref, resources, pdfFunctionFactory, globalColorSpaceCache, localColorSpaceCache));
  }
  const turns = Array.from({ length: end - start }, (_, turn) => turn);
  // Not every canvas keeps the order of two colours at one place.
  const listStops = (turn) => known.get(program).map(([place, color]) => [(turn + place * 0.999) / turns.length, color]);
  return Object.assign(Object.create(RadialAxialShading.prototype), {
    shadingType: isRound ? ShadingType.RADIAL : ShadingType.AXIAL,
    coordsArr: isRound ? [0, 0, start, 0, 0, end] : [start, 0, end, 0],
    bbox: lookupNormalRect([left, bottom, right, top], null),
    colorStops: turns.flatMap(listStops)
  });
}`

/**
 * Of all other shades that a function gives for each place PDF.js makes a pink ground. Here they become a net of
 * colours, which it knows. Where a printed gradient turns around a point, so does the net.
 */
export const SHADES_OF_PLACES = String.raw`
function listPlaces([left, right, bottom, top]) {
  // A number that seldom meets the middle of a line of dots, which would stay open.
  const STEPS = 157;
  const shares = Array.from({ length: STEPS + 1 }, (_, step) => step / STEPS);
  return shares.map((up) => shares.map((along) => [left + (right - left) * along, bottom + (top - bottom) * up]));
}
function listPlacesAround([left, right, bottom, top]) {
  const STEPS = 600;
  const corners = [[right, top], [left, top], [left, bottom], [right, bottom]];
  const angles = [
    // The first and the last colour are told just beside the line where they meet, which the first again closes.
    ...Array.from({ length: STEPS + 1 }, (_, step) => 1e-6 + step / STEPS * (2 * Math.PI - 2e-6)),
    2 * Math.PI + 1e-6,
    ...corners.map(([x, y]) => (Math.atan2(y, x) + 2 * Math.PI) % (2 * Math.PI))
  ].sort((a, b) => a - b);
  const edge = angles.map((angle) => {
    const [x, y] = [Math.cos(angle), Math.sin(angle)];
    const length = Math.min(Math.max(left / x, right / x), Math.max(bottom / y, top / y));
    return [x * length, y * length];
  });
  return [edge.map(([x, y]) => [x * 1e-6, y * 1e-6]), edge];
}
function makeNet(dict, xref, resources, pdfFunctionFactory, globalColorSpaceCache, localColorSpaceCache) {
  const cs = ColorSpaceUtils.parse({
    cs: dict.getRaw("CS") || dict.getRaw("ColorSpace"),
    xref, resources, pdfFunctionFactory, globalColorSpaceCache, localColorSpaceCache
  });
  const getColor = pdfFunctionFactory.create(dict.getRaw("Function"), true);
  const domainOfFile = dict.getArray("Domain");
  const domain = isNumberArray(domainOfFile, 4) ? domainOfFile : [0, 1, 0, 1];
  const hasCentre = domain.every((end, index) => index % 2 === 0 ? end < 0 : end > 0);
  const rows = hasCentre && /^\{exch atan 360 div\s/.test(readProgram(dict)) ? listPlacesAround(domain) : listPlaces(domain);
  const [a, b, c, d, e, f] = lookupMatrix(dict.getArray("Matrix"), IDENTITY_MATRIX);
  const color = new Float32Array(cs.numComps);
  const net = Object.create(MeshShading.prototype);
  Object.assign(net, {
    shadingType: ShadingType.LATTICE_FORM_MESH,
    bbox: lookupNormalRect(dict.getArray("BBox"), null),
    background: dict.has("Background") ? cs.getRgb(dict.get("Background"), 0) : null,
    coords: rows.flat().map(([x, y]) => [a * x + c * y + e, b * x + d * y + f]),
    colors: rows.flat().map((place) => {
      getColor(place, 0, color, 0);
      return cs.getRgb(color, 0);
    })
  });
  const knots = net.coords.map((_, index) => index);
  net.figures = [{
    type: MeshFigureType.LATTICE,
    coords: new Int32Array(knots),
    colors: new Int32Array(knots),
    verticesPerRow: rows[0].length
  }];
  net._updateBounds();
  net._packData();
  return net;
}`

/**
 * What fades is printed as a tile of the page's size, with a mask, though it may fill but a small cell. Only what shows
 * of a tile is drawn, unless it shows more than once.
 */
export const TILES = `
function cutTile(tile, owner, pathType) {
  // The places of letters, masks and lines are not known, or not wholly.
  if (pathType !== PathType.FILL || owner.current.isEmptyClip()) {
    return tile;
  }
  const [left, top, right, bottom] = owner.current.getClippedPathBoundingBox() ?? [0, 0, 0, 0];
  // Whole dots of the screen, and a little less, as their number is rounded up.
  const dots = [Math.floor(left) - 1, Math.floor(top) - 1, Math.ceil(right) + 0.999, Math.ceil(bottom) + 0.999];
  const toScreen = Util.transform(owner.baseTransform, tile.matrix);
  const shown = [Infinity, Infinity, -Infinity, -Infinity];
  Util.axialAlignedBoundingBox(dots, Util.inverseTransform(toScreen), shown);
  const [xstep, ystep] = [Math.abs(tile.xstep), Math.abs(tile.ystep)];
  const [x0, y0, x1, y1] = tile.bbox;
  const isShownOnce = shown[0] >= x1 - xstep && shown[1] >= y1 - ystep && shown[2] <= x0 + xstep && shown[3] <= y0 + ystep;
  const bbox = isShownOnce && Util.intersect(shown, tile.bbox);
  return bbox
    ? Object.assign(Object.create(tile), { bbox, xstep: shown[2] - shown[0], ystep: shown[3] - shown[1] })
    : tile;
}`
