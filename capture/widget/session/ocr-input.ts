/** Reads a page's OCR from either form in which a host may give it. */
import { messageOf } from "#base/result";
import { parseXml } from "#base/xml";
import { OcrCharacter, OcrPageData } from "#capture/library";
import type { PageInput, Rectangle } from "../api/input.ts";
import { log } from "../services.ts";

/** Unreadable OCR is logged and leaves the page without characters; its image still shows. */
export function readOcrData(ocrData: PageInput["ocrData"]): OcrPageData | undefined {
  if (!ocrData) return undefined;
  try {
    if (typeof ocrData === "string") return fillOcrDataFromFennmarkXml(ocrData);
    const page = new OcrPageData(ocrData);
    for (const character of page.characters) {
      character.isWordSeparator ||= character.value === " " || character.value === "\t";
      character.isLineSeparator ||= character.value === "\n" || character.value === "\r";
    }
    return page;
  } catch (error) {
    log.error(`The page's OCR data can't be read: ${messageOf(error)}`, "app._fillOcrData");
    return new OcrPageData();
  }
}

/** @throws SyntaxError if the text isn't well-formed */
function fillOcrDataFromFennmarkXml(xmlText: string): OcrPageData {
  const xml = parseXml(xmlText);
  const details = xml.querySelector("sce")?.querySelector("characterdetails");
  const page = new OcrPageData();
  if (!details) return page;
  page.resolution = readResolution(xml);
  for (const line of details.querySelectorAll("line")) {
    for (const word of line.querySelectorAll("geoword")) {
      const values = [...textOf(word, "value")];
      for (const [index, character] of word.querySelectorAll("char").entries()) {
        const rectangle = _buildRectFromString(textOf(character, "box"), page.resolution);
        page.characters.push(new OcrCharacter({ value: values[index] ?? "", rectangle }));
      }
      page.characters.push(new OcrCharacter({ isWordSeparator: true }));
    }
    page.characters.push(new OcrCharacter({ isLineSeparator: true }));
  }
  return page;
}

const textOf = (parent: ParentNode | null, tag: string) => parent?.querySelector(tag)?.textContent ?? "";

function readResolution(xml: Document): OcrPageData["resolution"] {
  const [parent, prefix] = xml.querySelector("dpi_x") ? [xml, "dpi_"] : [xml.querySelector("resolution"), ""];
  const read = (axis: string) => Number.parseInt(textOf(parent, prefix + axis), 10) || 1;
  return { horizontal: read("x"), vertical: read("y") };
}

/** A box is "left top right bottom" in tenths of a millimeter, parted by blanks or commas. */
function _buildRectFromString(box: string, resolution: OcrPageData["resolution"]): Rectangle | undefined {
  const edges = box
    .trim()
    .split(/[\s,]+/)
    .map(Number);
  if (edges.length !== 4 || !edges.every(Number.isFinite)) return undefined;
  // A resolution of 1 stands for an unknown one, for which the widget assumes 96.
  const [x = 1, y = 1] = [resolution.horizontal, resolution.vertical].map(
    (dpi) => (dpi > 1 ? dpi : 96) / 254,
  );
  const [left = 0, top = 0, right = 0, bottom = 0] = edges;
  return { left: left * x, top: top * y, width: (right - left) * x, height: (bottom - top) * y };
}
