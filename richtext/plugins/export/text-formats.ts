import { isBlockElement, isElement, isText, parseDocument, textsByColumn } from "#richtext/html";

/** Writes an element; `inner` writes its children. */
type Rule = (element: HTMLElement, inner: () => string) => string;

const tables = "table, .html-editor-table";

const enclose =
  (before: string, after = before): Rule =>
  (_, inner) =>
    before + inner() + after;

/** Markdown ignores marks that have a blank inside. */
function emphasize(mark: string): Rule {
  return (_, inner) => inner().replace(/^(\s*)(.*\S)/s, `$1${mark}$2${mark}`);
}

/** A heading ends with its line. */
const heading: Rule = ({ localName }, inner) =>
  `${"#".repeat(Number(localName[1]))} ${inner().replace(/ *\n/g, " ")}\n\n`;
const list: Rule = (element, inner) => (element.hasChildNodes() ? `${inner()}\n` : "");

const markdownRules: Record<string, Rule> = {
  ...Object.fromEntries([1, 2, 3, 4, 5, 6].map((level) => [`h${level}`, heading])),
  p: enclose("", "\n\n"),
  // A typed line. Without an empty line behind it, the next one would continue it.
  div: (_, inner) => `${inner().replace(/[ \n]+$/, "")}\n\n`,
  strong: emphasize("**"),
  b: emphasize("**"),
  em: emphasize("*"),
  i: emphasize("*"),
  span(span, inner) {
    const [isBold, isItalic] = ["bold", "italic"].map((name) => span.classList.contains(`format-${name}`));
    const text = () => (isItalic ? emphasize("*")(span, inner) : inner());
    return isBold ? emphasize("**")(span, text) : text();
  },
  code: enclose("`"),
  a: (link, inner) => `[${inner()}](${link.getAttribute("href") ?? ""})`,
  img: (image) => `![${image.getAttribute("alt") ?? ""}](${image.getAttribute("src") ?? ""})`,
  ul: list,
  ol: list,
  li: (item, inner) => endLine(`${markerOf(item)} ${inner()}`),
  blockquote: enclose("> ", "\n\n"),
  hr: () => "---\n\n",
  // Without the blanks, the break would show as a blank.
  br: () => "  \n",
  pre: writeFencedCode,
  table: writeMarkdownTable,
};

const plainTextRules: Record<string, Rule> = {
  br: () => "\n",
  table: (table) =>
    cellTextsOf(table)
      .map((cells) => `${cells.join("\t")}\n`)
      .join(""),
};

/** Text isn't escaped, and nested lists follow flat. */
export function htmlToMarkdown(html: string): string {
  return writeChildren(parseDocument(html), markdownRules);
}

/** A line for each block and for each row of a table, whose cells are separated by tabs. */
export function stripTags(html: string): string {
  return plainTextOf(parseDocument(html));
}

function plainTextOf(parent: Node): string {
  return writeChildren(parent, plainTextRules).replace(/\n$/, "");
}

/** Blocks start and end on a line of their own. */
function writeChildren(parent: Node, rules: Record<string, Rule>): string {
  const parts: string[] = [];
  // The last two characters written; reading them from the whole text would copy it each time.
  let tail = "";
  const add = (text: string) => {
    parts.push(text);
    tail = (tail + text.slice(-2)).slice(-2);
  };
  for (const node of parent.childNodes) {
    if (isText(node)) add(node.data);
    if (!isElement(node) || node.matches(".code-header")) continue;
    const inner = () => writeChildren(node, rules);
    const text = rules[node.matches(tables) ? "table" : node.localName]?.(node, inner) ?? inner();
    if (isBlockElement(node)) {
      if (endLine(tail) !== tail) add("\n");
      // Only items can follow a line of text at once.
      if (rules === markdownRules && !node.matches("ul, ol, li") && /[^\n]/.test(tail)) add("\n");
      add(endLine(text));
    } else add(text);
  }
  return parts.join("");
}

function endLine(text: string): string {
  return text === "" || text.endsWith("\n") ? text : `${text}\n`;
}

function markerOf(item: HTMLElement): string {
  const list = item.parentElement;
  if (list?.localName !== "ol") return "-";
  return `${[...list.querySelectorAll(":scope > li")].indexOf(item) + 1}.`;
}

function writeFencedCode(pre: HTMLElement): string {
  const code = pre.querySelector("code");
  const text = plainTextOf(code ?? pre);
  let fence = "```";
  while (text.includes(fence)) fence += "`";
  return `${fence}${code?.className.replace("language-", "") ?? ""}\n${text}\n${fence}\n\n`;
}

function writeMarkdownTable(table: HTMLElement): string {
  const rows = cellTextsOf(table);
  const columns = Math.max(0, ...rows.map((cells) => cells.length));
  if (columns === 0) return "";
  const [first, ...rest] = rows.map(
    (cells) => `| ${cells.map((text) => text.replaceAll("|", "\\|")).join(" | ")} |`,
  );
  return `${[first, `|${" --- |".repeat(columns)}`, ...rest].join("\n")}\n\n`;
}

/** The rows of an HTML table or an editor table: for each column, the text of its cell on one line. */
function cellTextsOf(table: HTMLElement): string[][] {
  const rows =
    table.localName === "table"
      ? [...(table as HTMLTableElement).rows]
      : [...table.querySelectorAll(".table-header-row, .table-row")].filter(
          (row) => row.closest(tables) === table,
        );
  return textsByColumn(
    rows.map((row) => [...row.children].filter(isElement)),
    (cell) =>
      plainTextOf(cell)
        .trim()
        .replace(/[\t\n]+/g, " "),
  );
}
