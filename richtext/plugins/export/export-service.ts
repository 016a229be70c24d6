import { saveFile } from "#base/file";
import { adoptSheet, applyStyleAttributes, createSheet } from "#base/styles";
import { addStyle, makePortable } from "#richtext/core";
import { escapeHtml, HtmlOutputFormatter, parseDocument } from "#richtext/html";
import { htmlToMarkdown, stripTags } from "./text-formats.ts";

const printHead = [
  "<title>Document</title>",
  "<style>@media print { body { margin: 0; padding: 0; } }</style>",
];

/** Turns a document into a file or a printout. */
export class ExportService {
  /** @param getStylesheets The addresses that an HTML page links, in order. */
  constructor(private readonly getStylesheets: () => readonly string[]) {}

  /** The format is "html", "markdown", "text" or "pdf". */
  export(html: string, format: string): void {
    if (format === "html") saveFile("document.html", this.formatHTML(html), "text/html");
    else if (format === "markdown") saveFile("document.md", htmlToMarkdown(html), "text/markdown");
    else if (format === "text") saveFile("document.txt", stripTags(html), "text/plain");
    else if (format === "pdf") this.exportToPDF(html);
    else throw new Error(`Unsupported format: ${format}`);
  }

  exportToPDF(html: string): void {
    const printWindow = window.open("", "_blank");
    if (!printWindow) throw new Error("Failed to open print window");
    printWindow.document.write(this.formatHTML(html, printHead));
    printWindow.document.close();
    applyStyles(printWindow.document);
    // The browser holds the dialog back until the page has loaded.
    printWindow.print();
  }

  /**
   * A whole page. The document is sanitized, since the print window shares this page's origin. Its tables are real ones,
   * for programs that ignore the style sheets, and for the headers and rows on paper.
   */
  formatHTML(html: string, moreHead: string[] = []): string {
    const content = parseDocument(html);
    makePortable(content);
    // Many have the size in pixels that they had in the editor. Paper is narrower, and would cut off the rest.
    for (const element of content.querySelectorAll("table, .editor-block, .chart-container")) {
      const style = element.getAttribute("style")?.replace(/(?<!-)height:/g, "min-height:") ?? "";
      element.setAttribute("style", style);
      addStyle(element, "max-width: 100%");
    }
    const links = this.getStylesheets().map(
      (address) => `<link rel="stylesheet" href="${escapeHtml(address)}">`,
    );
    const head = ['<meta charset="UTF-8">', ...links, ...moreHead].map((line) => `    ${line}`);
    const body = `  <body>${prettify(content)}\n  </body>`;
    return ["<!DOCTYPE html>", "<html>", "  <head>", ...head, "  </head>", body, "</html>"].join("\n");
  }
}

/** The document indented by two levels. The formatter does that inside two wrappers, so `pre` stays as it is. */
function prettify(content: DocumentFragment): string {
  const outer = content.ownerDocument.createElement("div");
  outer.appendChild(content.ownerDocument.createElement("div")).append(content);
  // Behind a bare paragraph, the indentation of the last lines differs.
  return new HtmlOutputFormatter()
    .formatNodes([outer])
    .slice("<div>\n  <div>".length)
    .replace(/\s*<\/div>\s*<\/div>$/, "");
}

/** The print window has its opener's policy, which may ignore the styles that the page brings along. */
function applyStyles(page: Document): void {
  applyStyleAttributes(page.querySelectorAll<HTMLElement>("[style]"));
  for (const source of page.querySelectorAll("style, link")) {
    const [, data = ""] = /^data:text\/css[^,]*,(.*)/s.exec(source.getAttribute("href") ?? "") ?? [];
    adoptSheet(page, createSheet(source.textContent || decodeURIComponent(data), page));
  }
}
