import { changeTag, isBlockElement, parseInert, removeEditingMarks, serialize } from "#richtext/html";
import { styleClassTable } from "./style-classes.ts";

/** A piece of a document that is being edited, as markup for other programs. `link` is the one that it is a part of. */
export function portableMarkup(html: string, link?: Element | null): string {
  const content = parseInert(html);
  if (link) {
    const copy = link.cloneNode() as Element;
    copy.append(...content.childNodes);
    content.append(copy);
  }
  removeEditingMarks(content);
  makePortable(content);
  return serialize(content);
}

/**
 * Other programs know neither the editor's style sheets nor its tables, so formats become inline styles, and tables real
 * ones. The classes stay, for pages that have the style sheets.
 */
export function makePortable(content: DocumentFragment): void {
  for (const element of content.querySelectorAll('[class*="format-"]')) {
    const styles = new Map<string, string>();
    for (const { className, property, value } of Object.values(styleClassTable))
      if (element.classList.contains(className))
        // A text can be underlined and struck through.
        styles.set(property, `${styles.get(property) ?? ""} ${value}`);
    // Word processors know only the short "text-decoration".
    for (const [property, value] of styles) addStyle(element, `${property.replace("-line", "")}:${value}`);
  }
  for (const table of content.querySelectorAll(".html-editor-table:not(table)")) toNativeTable(table);
  for (const chart of content.querySelectorAll(".svg-chart")) fitPaper(chart);
  if (rightToLeft.test(content.textContent)) setDirections(content);
}

/**
 * Adds a declaration that the element's own styles win over. It goes into the attribute's text, since pages whose policy
 * forbids inline styles would drop the others. A document that was exported before has it already.
 */
export function addStyle(element: Element, declaration: string): void {
  const own = element.getAttribute("style") ?? "";
  if (!own.includes(declaration)) element.setAttribute("style", `${declaration}; ${own}`.trim());
}

const rightToLeft = /[\p{Script=Hebrew}\p{Script=Arabic}]/u;

/** Whether the first letter is written from right to left. */
const startsRight = (text: string): boolean => /^\P{L}*[\p{Script=Hebrew}\p{Script=Arabic}]/u.test(text);

/** Each line has the direction of its first letter, which the style sheets see to in the editor. So has a table or a list. */
function setDirections(content: DocumentFragment): void {
  for (const element of content.querySelectorAll<HTMLElement>("*")) {
    const isLine = isBlockElement(element) && ![...element.children].some(isBlockElement);
    if (element.dir ? element.dir === "auto" : isLine || element.matches("ul, ol"))
      element.dir = startsRight(element.textContent) ? "rtl" : "ltr";
  }
}

/** Word processors would cut it off. In pages that have the style sheets, a chart is as wide as its container. */
function fitPaper(chart: Element): void {
  const widest = 600;
  if (Number(chart.getAttribute("width")) <= widest) return;
  chart.setAttribute("width", String(widest));
  chart.removeAttribute("height");
}

function toNativeTable(table: Element): void {
  const native = changeTag(table, "table");
  native.setAttribute("border", "1");
  native.setAttribute("cellpadding", "4");
  addStyle(native, "border-collapse: collapse");
  const rows = [...native.children].filter((row) => row.matches(".table-header-row, .table-row"));
  for (const cell of rows.flatMap(({ children }) => [...children])) toNativeCell(cell);
  const [first, ...others] = rows.map((row) => changeTag(row, "tr"));
  // It is repeated on each page, unless it reaches into the rows below.
  if (!first?.matches(".table-header-row") || others.length === 0 || first.querySelector("[rowspan]")) return;
  (native as HTMLTableElement).createTHead().append(first);
}

function toNativeCell(cell: Element): void {
  const isHeader = cell.matches(".table-header-cell");
  const native = changeTag(cell, isHeader ? "th" : "td");
  const text = native.textContent.trim();
  // It would be centered. Word processors don't know "start".
  if (isHeader) addStyle(native, `text-align: ${startsRight(text) ? "right" : "left"}`);
  for (const span of ["colspan", "rowspan"]) {
    const length = native.getAttribute(`data-${span}`);
    if (length) native.setAttribute(span, length);
    native.removeAttribute(`data-${span}`);
  }
  if (isAmount(text)) {
    // In a narrow column, the minus of "-€5" would stand alone on a line.
    addStyle(native, "white-space: nowrap");
    return;
  }
  if (!/^[=+@-]|\d/.test(text)) return;
  // Spreadsheet programs would change it. Each has a way of its own to mark a text.
  addStyle(native, 'mso-number-format: "\\@"');
  native.setAttribute("sdnum", "1033;0;@");
}

/**
 * Whether a spreadsheet program can read a text as a number without changing it. It would show "007" as 7 and round a long
 * number, and make a date of "3-4" and a formula of what begins with "=".
 */
export function isAmount(text: string, locale = navigator.language): boolean {
  const decimal = (1.5).toLocaleString(locale)[1] ?? ".";
  const amount = text.replace(/^(-?)\p{Sc}\s*|\s*[\p{Sc}%]$/gu, "$1");
  const [whole = "", fraction = "0", rest] = amount.split(decimal);
  return (
    /^-?([1-9]\d{0,2}([.,'’\s]\d{3})+|0|[1-9]\d*)$/.test(whole) &&
    /^\d+$/.test(fraction) &&
    rest === undefined &&
    // More than 11 digits don't show in a cell.
    amount.replace(/\D/g, "").length <= 11
  );
}
