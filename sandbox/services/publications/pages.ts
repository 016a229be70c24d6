/**
 * Turns a file into a list of SVG strings, one per page. The MIME type decides between picking
 * text operators out of a PDF's raw bytes, setting plain text in lines, and one sheet with the
 * file name. Each way builds its lines with write, which escapes them, and wraps them with sheet,
 * so callers pass raw text.
 */
const [WIDTH, HEIGHT] = [595, 842];
const LINES_A_PAGE = 62;
const PAGE_STREAM = /stream\n(.*?)\nendstream/gs;
const PDF_TEXT = /BT \/(F\d) ([\d.]+) Tf ([\d.]+) ([\d.]+) Td \(((?:[^()\\]|\\.)*)\) Tj ET/g;

/** Draws a file's pages as SVG: texts and simple PDFs as they are, other files as a sheet with their name. */
export function drawPages(content: Buffer, mimeType: string, name: string): string[] {
  // Latin-1 maps each byte to one character, so binary parts can't upset the patterns.
  if (mimeType === "application/pdf") return drawPdf(content.toString("latin1"), name);
  if (/^text\/|json/.test(mimeType)) return drawText(content.toString("utf8"));
  return [sheet(write(name, 60, 90, 16, "bold"))];
}

/** Reads the text that stands uncompressed in the pages; compressed pages stay blank. */
function drawPdf(text: string, name: string): string[] {
  // PDF counts y from the bottom and SVG from the top: 742 becomes 842 - 742 = 100.
  const drawn = [...text.matchAll(PAGE_STREAM)].map(([, stream = ""]) =>
    [...stream.matchAll(PDF_TEXT)].map(([, font, size, x, y, words = ""]) =>
      write(
        words.replace(/\\(.)/g, "$1"),
        Number(x),
        HEIGHT - Number(y),
        Number(size),
        font === "F2" ? "bold" : "normal",
      ),
    ),
  );
  // Streams without matching text, such as images, would otherwise add blank pages.
  const pages = drawn.filter((lines) => lines.length).map((lines) => sheet(lines.join("")));
  if (pages.length) return pages;
  // The lookahead keeps /Pages nodes out of the count.
  const count = text.match(/\/Type\s*\/Page(?![s\w])/g)?.length ?? 1;
  return Array.from({ length: count }, (_, index) =>
    sheet(write(`${name}, page ${index + 1}`, 60, 90, 16, "bold")),
  );
}

function drawText(text: string): string[] {
  const lines = text.trimEnd().split("\n");
  const pages: string[] = [];
  // 130 lines start pages at 0, 62 and 124.
  for (let first = 0; first === 0 || first < lines.length; first += LINES_A_PAGE) {
    const shown = lines.slice(first, first + LINES_A_PAGE);
    pages.push(
      sheet(shown.map((line, index) => write(line.slice(0, 110), 40, 50 + index * 12, 9, "normal")).join("")),
    );
  }
  return pages;
}

function sheet(content: string): string {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${WIDTH} ${HEIGHT}" font-family="Helvetica, Arial, sans-serif"><rect width="${WIDTH}" height="${HEIGHT}" fill="#fff"/>${content}</svg>`;
}

function write(text: string, x: number, y: number, size: number, weight: string): string {
  const safe = text.replaceAll("&", "&amp;").replaceAll("<", "&lt;");
  return `<text x="${x}" y="${y}" font-size="${size}" font-weight="${weight}" xml:space="preserve">${safe}</text>`;
}
