/*
 * Writes a set of sample markups for one document, and two stamp templates, into the store. Small
 * helpers compute points and matrices in page coordinates; reviewMarkups places the drawn markups
 * with them and adds the records these refer to, such as comments, takeoffs and image data. The
 * records are linked by ids created before the markups that use them. At the end each sample gets
 * the common fields and a time one minute after the one before it.
 */
import { A4 } from "#sandbox/documents";
import type { Store } from "#sandbox/kernel";
import { markupsIn } from "#sandbox/services/publications";
import { mainSubscription } from "#sandbox/tenant";

/** A markup in the service's form. Places are in world units: points from the page's lower left corner. */
type Sample = { type: string; [field: string]: unknown };

const flag =
  "iVBORw0KGgoAAAANSUhEUgAAADAAAAAeAQMAAABQag+CAAAABlBMVEX/1EclUMQjIXToAAAAGElEQVQImWP4//8/AwMDA+0puljy//9/AMgEWafvc12xAAAAAElFTkSuQmCC";
const pageExtents = { llx: 0, lly: 0, urx: A4.width, ury: A4.height };
const stroke = { color: "#d92d20ff", width: 0.2, style: "solid" };
const noFill = "#ffffff00";

/**
 * Pairs up the numbers: path(1, 2, 3, 4) gives the points (1, 2) and (3, 4). The count must be
 * even, or the last point has no y.
 */
const path = (...numbers: number[]) =>
  numbers.flatMap((x, index) => (index % 2 ? [] : [{ x, y: numbers[index + 1] }]));

/** The matrix that maps the unit square onto a box. */
const box = (left: number, bottom: number, width = 64, height = 44) => [width, 0, left, 0, height, bottom];
/**
 * Gives [1, 0, 0, 0, 1, 0], which moves nothing. It suits markups whose points are already places
 * on the page. By contrast, box(56, 400) takes the corner (1, 1) to (120, 444).
 */
const identity = box(0, 0, 1, 1);

/** Covers a run of text. */
function run(left: number, right: number, baseline: number) {
  // The box reaches from 3 points below the baseline to 10 above it, so a baseline of 646 covers
  // 643 to 656.
  const points = path(left, baseline - 3, right, baseline - 3, right, baseline + 10, left, baseline + 10);
  return { points, rectangles: [points] };
}

/** One line of text. `size` counts tenths of the page's height. */
function label(
  text: string,
  left: number,
  top: number,
  width: number,
  size: number,
  foregroundColor: string,
): Sample {
  // A tenth of the page's height times `size` is the height of the text, and the box is half as
  // high again. With a page of about 842 points, size 0.152 gives text of 12.8 points in a box of
  // 19.2.
  const bottom = top - 0.15 * size * A4.height;
  const points = path(left, top, left + width, top, left + width, bottom, left, bottom);
  return {
    type: "text",
    text,
    points,
    matrix: identity,
    font: "sans-serif",
    size,
    foregroundColor,
    backgroundColor: noFill,
  };
}

/**
 * The color must have the form #rrggbb, because the fill appends two digits of opacity to it.
 * Every call takes fresh ids for the parts, so two stamps of the same name share none.
 */
function stamp(stampName: string, color: string, newId: () => string, byline = "{user}, {date}"): Sample {
  const parts: Sample[] = [
    {
      type: "rectangle",
      matrix: box(0, 0, 150, 52),
      stroke: { ...stroke, color, width: 0.3 },
      fill: `${color}11`,
    },
    { ...label(stampName.toUpperCase(), 10, 49, 134, 0.24, color), bold: true },
    label(byline, 10, 20, 134, 0.11, color),
  ];
  // A point is 1/72 inch, hence both conversions. The parts lie near the origin, and a placed
  // stamp is moved from there by replacing this matrix.
  return {
    type: "stamp",
    stampName,
    stampCategoryName: "Review",
    stampExtents: pageExtents,
    stampHeightInches: A4.height / 72,
    stampToInches: 1 / 72,
    matrix: identity,
    markups: parts.map((part) => ({ id: newId(), pageExtents, ...part })),
  };
}

/** Puts a markup of each kind on the second workshop agreement, and two stamps into the tenant's list. */
export function writeMarkups(store: Store, source: string, created: string, newId: () => string): void {
  const templates = [stamp("Approved", "#1a7846", newId), stamp("Rejected", "#d92d20", newId)];
  const samples = [
    ...reviewMarkups(newId),
    ...templates.map((template) => ({ ...template, source: "stamps" })),
  ];
  for (const [order, sample] of samples.entries()) {
    // Date.parse counts milliseconds and the stamps count seconds. The sample at position 2 comes
    // 120 seconds after `created`, so the times follow the order of the list.
    const seconds = Math.floor(Date.parse(created) / 1000) + order * 60;
    const time = { createdTimeStamp: seconds, modifiedTimeStamp: seconds };
    // The sample is spread last, so its own values win: the ids that others refer to, the second
    // author of a reply, and the source "stamps" of the templates.
    const markup = { id: newId(), version: "1-0-0", source, author: "m.bellini", ...time, ...sample };
    markupsIn(store, mainSubscription.id).put(markup.id, markup);
  }
}

/** The agreement's paragraphs have their baselines at 706, 676 and so on. */
function reviewMarkups(newId: () => string): Sample[] {
  // These ids are needed up front, since comments and takeoffs are linked to markups by them.
  // Markups that nothing refers to get theirs when they are stored.
  const [rate, question, warranty, length, area, count] = Array.from({ length: 6 }, newId);
  const rasterUri = `urn:uuid:${newId()}`;
  const zigzag = (left: number, bottom: number) =>
    path(left, bottom, left + 16, bottom + 44, left + 40, bottom + 10, left + 64, bottom + 40);
  const triangle = (left: number, bottom: number) =>
    path(left, bottom, left + 64, bottom, left + 32, bottom + 44);
  // 48 steps of π/24 make one full turn, and the last point stops a step short of the start. The
  // open sketch thus runs from x = 139 to about 200 in two waves.
  const curve = (at: (angle: number) => number[]) =>
    path(...Array.from({ length: 48 }, (_, step) => at((step * Math.PI) / 24)).flat());
  // Their places are relative to the group, whose matrix box(471, 320, 1, 1) shifts without
  // scaling.
  const grouped = [
    { id: newId(), type: "rectangle", matrix: box(0, 0), stroke, fill: noFill },
    { id: newId(), type: "ellipse", matrix: box(12, 8, 40, 28), stroke, fill: "#d92d2066" },
  ];
  // The text markups sit on the paragraphs' baselines. Below them, shapes fill cells of 64 by 44
  // points whose left edges are 83 apart: 56, 139, 222 and so on up to 471. A new shape needs a
  // free cell to avoid an overlap.
  const drawn: Sample[] = [
    { type: "textHighlight", id: rate, ...run(155, 237, 646), color: "#ffd44780" },
    { type: "textUnderline", ...run(244, 321, 616), color: "#1a7846ff" },
    { type: "textStrike", ...run(201, 264, 586), color: "#d92d20ff" },
    { type: "redaction", ...run(193, 335, 556), redactionColor: "#000000", reasons: ["Bank details"] },
    { type: "cloudRectangle", matrix: box(48, 518, 226, 24), stroke, fill: noFill },
    { type: "line", points: path(280, 530, 340, 530), stroke },
    label("New in this version", 346, 539, 140, 0.152, "#d92d20"),
    { type: "changemark", id: warranty, title: "Warranty", matrix: box(500, 514, 32, 32), fill: "#ffd447ff" },

    { type: "rectangle", matrix: box(56, 400), stroke, fill: "#d92d2033" },
    { type: "ellipse", matrix: box(139, 400), stroke, fill: noFill },
    { type: "polygon", points: triangle(222, 400), stroke, fill: "#1f4fc733" },
    { type: "polyline", points: zigzag(305, 400), stroke: { ...stroke, style: "dash" } },
    { type: "crossout", matrix: box(388, 400), stroke },
    { type: "scratchout", matrix: box(471, 400), stroke },
    { type: "arc", points: path(56, 325, 88, 355, 120, 325), stroke: { ...stroke, style: "dot" } },
    { type: "sketch", points: curve((angle) => [139 + 10 * angle, 342 + 20 * Math.sin(2 * angle)]), stroke },
    {
      type: "closedSketch",
      points: curve((angle) => [254 + 32 * Math.cos(angle), 342 + 20 * Math.sin(2 * angle)]),
      stroke,
      fill: "#d92d2033",
    },
    { type: "cloudPolygon", points: triangle(305, 320), stroke, fill: noFill },
    { type: "highlight", matrix: box(388, 320), color: "#ffd44766" },
    { type: "group", matrix: box(471, 320, 1, 1), markups: grouped },

    { type: "takeoffLine", takeoff: length, points: path(56, 240, 120, 284) },
    { type: "takeoffPolyline", takeoff: length, points: zigzag(139, 240) },
    { type: "takeoffRectangle", takeoff: area, matrix: box(222, 240) },
    { type: "takeoffPolygon", takeoff: area, points: triangle(305, 240) },
    { type: "takeoffEllipse", takeoff: area, matrix: box(388, 240) },
    { type: "takeoffCount", takeoff: count, points: path(503, 255) },

    { type: "raster", rasterUri, imageWidth: 48, imageHeight: 30, matrix: box(56, 150, 64, 40) },
    { ...stamp("Approved", "#1a7846", newId, "Legal department"), matrix: box(385, 144, 1, 1) },
  ];
  const takeoff = { type: "takeoff", system: "metric", units: "cm", precision: 1 };
  // `root` is the markup that a thread hangs on, `parent` the entry that is answered. The reply
  // therefore has the highlight as its root but the question as its parent.
  const comment = { type: "comment", page: 0 };
  // Only the drawn markups get the page's extents. The image data and the takeoff definitions
  // belong to no page; the markups that use them find them by urn or id.
  return [
    ...drawn.map((markup) => ({ ...markup, page: 0, pageExtents })),
    {
      type: "rasterData",
      urn: rasterUri,
      dataImage: flag,
      name: "Flag.png",
      mimeType: "image/png",
      encoding: "base64",
    },
    { ...takeoff, id: length, title: "Scratches", measureType: "length", takeoffColor: "#2550c4" },
    { ...takeoff, id: area, title: "Paintwork", measureType: "area", takeoffColor: "#1a7846" },
    { ...takeoff, id: count, title: "Dents", measureType: "count", takeoffColor: "#a34a00" },
    { ...comment, id: question, root: rate, parent: rate, comment: "The rate was 118 euros last year." },
    { ...comment, root: rate, parent: question, author: "m.keller", comment: "The board has agreed to it." },
    { ...comment, root: warranty, parent: warranty, comment: "Does this cover the paintwork too?" },
  ];
}
