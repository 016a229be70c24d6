/*
 * Lays out a letter or an invoice as page contents and wraps them in a PDF with a cross-reference
 * table. The file is built twice: once without filling to learn its length, then with as many
 * spaces as are missing. This hits the size exactly because all lengths and offsets are printed
 * with ten digits. Offsets are string positions, which equal byte positions only while each
 * character is one Latin-1 byte.
 */
import { invoicePages } from "./invoice.ts";
import { write } from "./pdf-content.ts";
import { prose } from "./prose.ts";
import type { Sample } from "./sample.ts";

const LINE_LENGTH = 92;
const LINES_A_PAGE = 44;
const HEAD = "%PDF-1.7\n%\xe2\xe3\xcf\xd3\n";

/** A letter or an invoice on A4 pages, in fonts that every reader has. */
export function pdfFile(sample: Sample): Buffer {
  const pages = sample.invoice ? invoicePages(sample.invoice) : letterPages(sample);
  // The size must be at least the unpadded length, since a negative count makes `repeat` throw.
  return build(pages, sample.size - build(pages, 0).length);
}

function letterPages({ title, facts, topic, paragraphs = prose[topic] }: Sample): string[] {
  const pages = split(
    paragraphs.flatMap((text) => [...wrap(text), ""]),
    LINES_A_PAGE - Object.keys(facts).length,
  );
  return pages.map((lines, index) =>
    drawPage(title, index ? {} : facts, lines, `${index + 1} / ${pages.length}`),
  );
}

function build(pages: string[], filling: number): Buffer {
  // Objects 1 to 5 are the catalog, the page list, two fonts and the filling. Each page then takes
  // two numbers, 6 and 7 for the first, so reordering the list breaks the references.
  const first = 6;
  const objects = [
    "<< /Type /Catalog /Pages 2 0 R >>",
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, index) => `${first + index * 2} 0 R`).join(" ")}] >>`,
    font("Helvetica"),
    font("Helvetica-Bold"),
    stream(" ".repeat(filling)),
    ...pages.flatMap((content, index) => [
      `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents ${first + index * 2 + 1} 0 R /Resources << /Font << /F1 3 0 R /F2 4 0 R >> >> >>`,
      stream(content),
    ]),
  ];
  let text = HEAD;
  const offsets = objects.map((object, index) => {
    const offset = text.length;
    text += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return offset;
  });
  const start = text.length;
  // Readers compute an entry's position, so each must be exactly 20 bytes, including the space
  // before the line break.
  const table = offsets.map((offset) => `${String(offset).padStart(10, "0")} 00000 n \n`).join("");
  const count = objects.length + 1;
  text += `xref\n0 ${count}\n0000000000 65535 f \n${table}trailer\n<< /Size ${count} /Root 1 0 R >>\nstartxref\n${String(start).padStart(10, "0")}\n%%EOF\n`;
  return Buffer.from(text, "latin1");
}

function drawPage(title: string, facts: Record<string, string>, lines: string[], number: string): string {
  const parts = [
    "0.12 0.31 0.78 rg 56 790 14 14 re f 0 g",
    write("F2", 11, 78, 793, "Nordwind Insurance"),
    write("F1", 9, 500, 793, number),
    write("F2", 17, 56, 745, title),
  ];
  // With 44 lines, counting the facts, the last baseline lies at 61 on the first page and on later
  // ones.
  let y = 718;
  for (const [name, value] of Object.entries(facts)) {
    parts.push(write("F2", 10, 56, y, name), write("F1", 10, 190, y, value));
    y -= 15;
  }
  y -= 12;
  for (const line of lines) {
    parts.push(write("F1", 10, 56, y, line));
    y -= 15;
  }
  return parts.join("\n");
}

function font(name: string): string {
  return `<< /Type /Font /Subtype /Type1 /BaseFont /${name} /Encoding /WinAnsiEncoding >>`;
}

/** The length has a fixed width, so padding doesn't shift other offsets. */
function stream(content: string): string {
  return `<< /Length ${String(content.length).padStart(10, "0")} >>\nstream\n${content}\nendstream`;
}

function wrap(text: string): string[] {
  // Empty text matches nothing and gives no lines.
  return text.match(new RegExp(`.{1,${LINE_LENGTH}}(?:\\s|$)`, "g")) ?? [];
}

function split(lines: string[], size: number): string[][] {
  // The first page has less room because of the facts: with four of them, 100 lines split into 40,
  // 44 and 16. Without lines there is still one page.
  const pages = [lines.slice(0, size)];
  for (let at = size; at < lines.length; at += LINES_A_PAGE) pages.push(lines.slice(at, at + LINES_A_PAGE));
  return pages;
}
