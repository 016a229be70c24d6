/*
 * Builds small Word and Excel files as zip archives of XML strings. The makers for both formats
 * write only their own parts and hand them to one shared step, which adds the list of content
 * types and the root relation, then pads the archive. That step relies on the order of its
 * arguments: the first type names the main part, and the last document takes the padding.
 */
import { prose } from "./prose.ts";
import type { Sample } from "./sample.ts";
import { zip } from "./zip.ts";

const DECLARATION = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>';
const FORMATS = "http://schemas.openxmlformats.org";
const OFFICE = "application/vnd.openxmlformats-officedocument";

export function docxFile({ title, facts, topic, size }: Sample): Buffer {
  const lines = [...Object.entries(facts).map(([name, value]) => `${name}: ${value}`), "", ...prose[topic]];
  return wordFile(title, lines, size);
}

/** A text document with a heading, of at least `size` bytes. */
export function wordFile(title: string, lines: string[], size = 0): Buffer {
  // The size counts half points, so 32 means 16 points. The format is set on the run itself
  // because the archive has no styles part.
  const heading = `<w:p><w:r><w:rPr><w:b/><w:sz w:val="32"/></w:rPr><w:t>${escaped(title)}</w:t></w:r></w:p>`;
  const body = lines
    .map((line) => `<w:p><w:r><w:t xml:space="preserve">${escaped(line)}</w:t></w:r></w:p>`)
    .join("");
  const document = `${DECLARATION}<w:document xmlns:w="${FORMATS}/wordprocessingml/2006/main"><w:body>${heading}${body}</w:body></w:document>`;
  return packed(
    { "word/document.xml": `${OFFICE}.wordprocessingml.document.main+xml` },
    { "word/document.xml": document },
    size,
  );
}

export function xlsxFile({ title, facts, size }: Sample): Buffer {
  // The title stands alone in A1, and the facts follow from row 2 with names in column A and
  // values in B.
  const rows = [[title], ...Object.entries(facts)].map(
    (cells, row) =>
      `<row r="${row + 1}">${cells.map((cell, column) => cellOf(cell, `${"AB"[column]}${row + 1}`)).join("")}</row>`,
  );
  const main = `${FORMATS}/spreadsheetml/2006/main`;
  return packed(
    {
      "xl/workbook.xml": `${OFFICE}.spreadsheetml.sheet.main+xml`,
      "xl/worksheets/sheet1.xml": `${OFFICE}.spreadsheetml.worksheet+xml`,
    },
    {
      "xl/workbook.xml": `${DECLARATION}<workbook xmlns="${main}" xmlns:r="${FORMATS}/officeDocument/2006/relationships"><sheets><sheet name="Sheet" sheetId="1" r:id="rId1"/></sheets></workbook>`,
      "xl/_rels/workbook.xml.rels": relation("worksheet", "worksheets/sheet1.xml"),
      "xl/worksheets/sheet1.xml": `${DECLARATION}<worksheet xmlns="${main}"><cols><col min="1" max="2" width="34" customWidth="1"/></cols><sheetData>${rows.join("")}</sheetData></worksheet>`,
    },
    size,
  );
}

/** Pads the last document with spaces to reach the size. */
function packed(types: Record<string, string>, documents: Record<string, string>, size: number): Buffer {
  const overrides = Object.entries(types)
    .map(([name, type]) => `<Override PartName="/${name}" ContentType="${type}"/>`)
    .join("");
  const files = {
    "[Content_Types].xml": `${DECLARATION}<Types xmlns="${FORMATS}/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/>${overrides}</Types>`,
    "_rels/.rels": relation("officeDocument", Object.keys(types)[0] ?? ""),
    ...documents,
  };
  // The documents are spread in last, so this is the main text or the sheet. Spaces after the root
  // element are allowed in XML and don't show.
  const [last = "", content = ""] = Object.entries(files).at(-1) ?? [];
  // The files are zipped once just to measure them. Content that is already larger than the size
  // gets no padding and stays as it is.
  return zip({ ...files, [last]: content + " ".repeat(Math.max(0, size - zip(files).length)) });
}

/**
 * The fixed id suffices because each relations file holds a single relation. The workbook refers
 * to its sheet by this id, so both must change together.
 */
function relation(type: string, target: string): string {
  return `${DECLARATION}<Relationships xmlns="${FORMATS}/package/2006/relationships"><Relationship Id="rId1" Type="${FORMATS}/officeDocument/2006/relationships/${type}" Target="${target}"/></Relationships>`;
}

function cellOf(value: string, place: string): string {
  // Plain decimals such as -12.5 become number cells. Anything else, like "1,200", stays text,
  // written inline so that no table of shared strings is needed.
  if (/^-?\d+(\.\d+)?$/.test(value)) return `<c r="${place}"><v>${value}</v></c>`;
  return `<c r="${place}" t="inlineStr"><is><t>${escaped(value)}</t></is></c>`;
}

function escaped(text: string): string {
  // The ampersand goes first, or the one in "&lt;" would be escaped again.
  return text.replaceAll("&", "&amp;").replaceAll("<", "&lt;");
}
