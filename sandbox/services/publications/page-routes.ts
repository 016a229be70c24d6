/*
 * Serves single pages of a publication as an SVG image, a thumbnail or positioned text. One table
 * holds a function for each form, and each becomes a route that first finds the document and the
 * page and then calls it. The image and the text describe the same links, which a viewer can match
 * by id.
 */
import { DocumentError, type Link, readLines, readLinks, renderPage, type Size } from "#sandbox/documents";
import { type Answer, type Call, HttpError, type Route, type Store } from "#sandbox/kernel";
import { wholeNumber } from "./export.ts";
import { locateDocument, publicationsIn } from "./publication.ts";
import { PUBLICATIONS } from "./publication-view.ts";
import { round, toQuad } from "./world.ts";

interface RequestedPage {
  path: string;
  /**
   * Counted from 0, as in the address of the page.
   */
  index: number;
  size: Size;
}

const DEFAULT_DPI = 150;
/**
 * The length of the longer side; the other follows from the shape of the page.
 */
const THUMBNAIL_PIXELS = 320;

const artifacts: Record<string, (page: RequestedPage, call: Call) => Promise<Omit<Answer, "status">>> = {
  // The picture is embedded and stretched to the page's size, while the view box uses the page's
  // own units. The link areas therefore fit at any resolution.
  async pages({ path, index, size: { width, height } }, { query }) {
    // Text that is no number becomes NaN and an empty value becomes 0, and wholeNumber refuses
    // both.
    const dpi = wholeNumber(Number(query.get("dpi") ?? DEFAULT_DPI), "dpi", 36, 600);
    const { bytes, mimeType } = await renderPage(path, index, { format: "auto", dpi });
    const href = `data:${mimeType};base64,${Buffer.from(bytes).toString("base64")}`;
    const image = `<image width="${width}" height="${height}" preserveAspectRatio="none" href="${href}"/>`;
    // The ids count the links in reading order. The text form builds the same ids from the same
    // list, so both must change together.
    const areas = (await readLinks(path, index)).map(
      ({ box: { left, top, width, height } }, position) =>
        `<rect id="link-${position}" x="${round(left)}" y="${round(top)}" width="${round(width)}" height="${round(height)}" fill="transparent"/>`,
    );
    return {
      headers: { "content-type": "image/svg+xml" },
      body: `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}">${image}${areas.join("")}</svg>`,
    };
  },

  async thumbnails({ path, index }) {
    const { bytes, mimeType } = await renderPage(path, index, {
      format: "jpeg",
      longerSide: THUMBNAIL_PIXELS,
    });
    return { headers: { "content-type": mimeType }, body: bytes };
  },

  // Boxes are converted to quads with the rotation of their line, for words and characters alike.
  async text({ path, index, size }) {
    const lines = (await readLines(path, index)).map(({ words, rotation }) => ({
      words: words.map(({ text, box, characters }) => ({
        text,
        quad: toQuad(box, rotation, size),
        characters: characters.map(({ value, box }) => ({ value, quad: toQuad(box, rotation, size) })),
      })),
    }));
    // A hotspot's referenceId is the key of its record in links: the first link has the id
    // "link-0" and the reference "0".
    const links = await readLinks(path, index);
    return {
      body: {
        lines,
        hotspots: links.map((_, position) => ({ id: `link-${position}`, referenceId: String(position) })),
        links: Object.fromEntries(links.map((link, position) => [position, linkRecord(link)])),
      },
    };
  },
};

/** Type 1 leads to an address, type 2 to a page. The label is HTML. */
function linkRecord({ address, page }: Link) {
  // An address wins if a link has one; otherwise the page number goes out as text.
  if (address === undefined) return { type: 2, uri: String(page), label: "" };
  // Ampersands are replaced first, or those of the entities for "<" would be escaped a second
  // time. The uri stays unescaped.
  return { type: 1, uri: address, label: address.replaceAll("&", "&amp;").replaceAll("<", "&lt;") };
}

/** Pages are also loaded by image elements, which send no token, so the publication's id alone grants access. */
export function pageRoutes(store: Store): Route[] {
  // The name of each entry in the table is also the segment of its route.
  return Object.entries(artifacts).map(([name, render]) => ({
    method: "GET",
    path: `${PUBLICATIONS}/:id/${name}/:page`,
    open: true,
    async answer(call) {
      const { id = "", page } = call.params;
      const { path, pages } = await locateDocument(store, publicationsIn(store).get(id));
      const index = Number(page);
      const size = pages[index];
      // Also catches "abc", "-1" and "1.5", which find no entry in the list of pages.
      if (!size)
        throw new HttpError(404, `The document has no page ${page}`, { errorCode: "PAGE_NOT_FOUND" });
      // The catch covers only the rendering; errors from finding the document pass by it.
      return { status: 200, ...(await render({ path, index, size }, call).catch(refuseUnreadable)) };
    },
  }));
}

/**
 * Turns a document that can't be read into a 422 and throws other errors on unchanged, such as the
 * one for a wrong dpi. It never returns, so the result of the caught promise keeps its type.
 */
export function refuseUnreadable(error: unknown): never {
  throw error instanceof DocumentError
    ? new HttpError(422, error.message, { errorCode: "PAGE_UNREADABLE" })
    : error;
}
