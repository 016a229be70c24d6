/*
 * Makes up publications: pages drawn as SVG, their text with a quad for each character, and a
 * record that links to both. The drawing and the text use the same margin, font measures and
 * baselines, so that the quads lie on the drawn letters; a change to one must be made to the
 * other. samplePublication joins them by handing publicationRecord a function that makes an object
 * URL for each artifact and page.
 */
import { quadOfBox } from "#viewer/services";

const [width, height, margin, fontSize] = [595, 842, 64, 11];
/** Of a monospaced font, as shares of its size. */
const [advance, ascent, descent] = [0.6, 0.85, 0.25];

const baselineOf = (line: number) => margin + line * 2 * fontSize;

/** A page as the publication service draws it. */
export function pageSvg(lines: string[], more = ""): string {
  const texts = lines.map((line, row) => {
    // The browser's monospaced font may have another advance. textLength fits the line to the
    // width that the quads assume, such as 66 for ten characters.
    const place = `x="${margin}" y="${baselineOf(row)}" textLength="${line.length * advance * fontSize}"`;
    return `<text ${place}>${line.replaceAll("&", "&amp;").replaceAll("<", "&lt;")}</text>`;
  });
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" font-family="monospace" font-size="${fontSize}">
<defs><style>.bf0-default{fill: rgb(255,255,255);}.sww0-default{stroke-width: 0.25;}</style></defs>
<rect class="bf0-default" width="${width}" height="${height}"/>
<path class="sww0-default" stroke="rgb(0,0,0)" d="M${margin} ${height - margin}H${width - margin}"/>${texts.join("")}${more}</svg>`;
}

/** The text of that page, as the service gives it. */
export function pageText(lines: string[]) {
  // Quads count upward from the bottom, the SVG downward from the top, hence the subtraction from
  // the height. Row 0, column 0 spans 64 to 70.6 across and 775.25 to 787.35 upward.
  const quadAt = (row: number, column: number) =>
    quadOfBox({
      llx: margin + column * advance * fontSize,
      urx: margin + (column + 1) * advance * fontSize,
      lly: height - baselineOf(row) - descent * fontSize,
      ury: height - baselineOf(row) + ascent * fontSize,
    });
  // Blanks give no characters, but the index of a match counts them, so later words keep their
  // column. An empty line has no words and still takes up its row.
  return {
    lines: lines.map((line, row) => ({
      words: [...line.matchAll(/\S+/g)].map(({ 0: text, index }) => ({
        text,
        characters: [...text].map((value, offset) => ({ value, quad: quadAt(row, index + offset) })),
      })),
    })),
  };
}

/** The record of a complete publication whose artifacts lie at `addressOf`. */
export function publicationRecord(
  id: string,
  name: string,
  pageCount: number,
  addressOf: (artifact: string, index: number) => string,
) {
  const artifact = (name: string, content: object) => ({
    name,
    available: true,
    _embedded: { "ac:get_artifact_content": content },
  });
  const indexes = [...Array(pageCount).keys()];
  const paged = (name: string) =>
    artifact(name, {
      _embedded: {
        urlTemplate: "{url}",
        "urn:quennel:page_links": indexes.map((index) => ({ url: addressOf(name, index) })),
      },
    });
  return {
    id,
    status: "Complete",
    featureSettings: [{ path: "/documents", value: [{ url: "", formatHint: "", filenameHint: name }] }],
    _embedded: {
      "pa:get_publication_artifacts": [
        artifact("docInfo", { content: { pageCount, pages: indexes.map(() => ({ width, height })) } }),
        ...["pages", "thumbnails", "text"].map(paged),
      ],
    },
  };
}

/** A publication that needs no service: its artifacts are object URLs. What follows "#" isn't part of their address. */
export function samplePublication(id: string, name: string, pages: string[][]) {
  return publicationRecord(id, name, pages.length, (artifact, index) => {
    // Pages and thumbnails get the same drawing; only the text differs in content and type.
    const lines = pages[index] ?? [];
    const [content, type] =
      artifact === "text"
        ? [JSON.stringify(pageText(lines)), "application/json"]
        : [pageSvg(lines), "image/svg+xml"];
    return `${URL.createObjectURL(new Blob([content], { type }))}#`;
  });
}
