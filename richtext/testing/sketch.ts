import type { HtmlEditor } from "#richtext/core";
import { isAtom, isFrame, isIsolated } from "#richtext/editing";
import { closestElement, isBlockElement, isElement, isText } from "#richtext/html";

/**
 * A document and its selection as plain text, for tests to compare with what a text editor would do: "¶" between the
 * lines, "#" in front of a heading and "•" of an item, "↵" for a break within a line, "◆" for a picture or the like in a
 * line and "▬" for one that is a line of its own, "{[a][b]}" for a table or other frame with its parts, "{[a]}" for a text block. "|" is the caret,
 * "‹" and "›" enclose a selection.
 */
export interface Sketch {
  text: string;
  from: number;
  to: number;
}

type Point = [node: Node, offset: number];

const looks: [selector: string, mark: string][] = [
  ["h1, h2, h3, h4, h5, h6", "#"],
  ["li", "•"],
];

export function parseSketch(marked: string): Sketch {
  const [from, to] = [marked.search(/[|‹]/), marked.indexOf("›")];
  return { text: marked.replace(/[|‹›]/g, ""), from, to: to < 0 ? from : to - 1 };
}

export function writeSketch({ text, from, to }: Sketch): string {
  if (from === to) return `${text.slice(0, from)}|${text.slice(from)}`;
  return `${text.slice(0, from)}‹${text.slice(from, to)}›${text.slice(to)}`;
}

/** How the frames of a sketch are written. */
export interface FrameMarkup {
  /** With two parts or more. */
  table(parts: string[]): string;
  /** With one part. */
  box(part: string): string;
}

const ownFrames: FrameMarkup = {
  table: (cells) =>
    `<div class="html-editor-table"><div class="table-row">${cells.map((cell) => `<div class="table-cell">${cell}</div>`).join("")}</div></div>`,
  box: (part) =>
    `<div class="editor-block text-block" contenteditable="false" data-block-type="text"><div class="block-content">${part}</div></div>`,
};

export function htmlOf(sketch: string, frames = ownFrames): string {
  const lines = sketch.split("¶");
  const pieces: string[] = [];
  let depth = 0;
  let line = "";
  for (const part of lines) {
    line += depth > 0 ? `¶${part}` : part;
    depth += part.split("{").length - part.split("}").length;
    if (depth > 0) continue;
    pieces.push(line);
    line = "";
  }
  const inLine = (text: string) =>
    text
      .replaceAll("◆", '<img alt="i">')
      .replaceAll("↵", "<br>")
      .replace(/ $|^ | (?= )/g, "&nbsp;") || "<br>";
  const html = pieces.map((piece) => {
    if (piece === "▬") return "<hr>";
    if (piece.startsWith("{")) {
      const parts = piece.slice(2, -2).split("][").map(inLine);
      return parts.length === 1 ? frames.box(parts.join()) : frames.table(parts);
    }
    if (piece.startsWith("#")) return `<h2>${inLine(piece.slice(1))}</h2>`;
    if (piece.startsWith("•")) return `<ul><li>${inLine(piece.slice(1))}</li></ul>`;
    return `<div>${inLine(piece)}</div>`;
  });
  return html.join("").replaceAll("</ul><ul>", "");
}

interface Token {
  character: string;
  start: Point;
  end: Point;
}

/** Reads the document with its selection; a selection elsewhere counts from the start. */
export function readSketch(editor: HtmlEditor): Sketch {
  const tokens = tokensOf(editor.getContainer());
  const range = editor.getRange();
  const indexOf = (node: Node, offset: number) => {
    const place = (range as Range).cloneRange();
    place.setStart(node, offset);
    place.collapse(true);
    return tokens.filter(({ end }) => place.comparePoint(...end) <= 0).length;
  };
  return {
    text: tokens.map(({ character }) => character).join(""),
    from: range ? indexOf(range.startContainer, range.startOffset) : 0,
    to: range ? indexOf(range.endContainer, range.endOffset) : 0,
  };
}

/** Selects like a user would: with the ends in texts, where there are any. */
export function select(editor: HtmlEditor, { from, to }: Pick<Sketch, "from" | "to">): void {
  const tokens = tokensOf(editor.getContainer());
  const pointAt = (index: number, isEnd: boolean): Point => {
    const points = [tokens[index - 1]?.end, tokens[index]?.start].filter((point) => point !== undefined);
    const [first] = isEnd ? points : points.toReversed();
    return points.find(([node]) => isText(node)) ?? first ?? [editor.getContainer(), 0];
  };
  const range = editor.getContainer().ownerDocument.createRange();
  range.setStart(...pointAt(from, from === to));
  if (to > from) range.setEnd(...pointAt(to, true));
  editor.getContainer().focus();
  editor.getSelector().select(range);
}

function tokensOf(root: HTMLElement): Token[] {
  const tokens: Token[] = [];
  let isLineOpen = false;
  const add = (character: string, start: Point, end: Point) => tokens.push({ character, start, end });
  let isFirstLine = true;
  let lineEnd: Point = [root, 0];
  const startLine = (point: Point) => {
    if (!isLineOpen && !isFirstLine) add("¶", lineEnd, point);
    isLineOpen = true;
    isFirstLine = false;
  };
  const visitChildren = (parent: Node) => {
    for (const [index, node] of [...parent.childNodes].entries()) visit(node, [parent, index]);
  };
  const visit = (node: Node, start: Point) => {
    const end: Point = [start[0], start[1] + 1];
    if (isText(node)) {
      if (node.length > 0) startLine(start);
      const isPreformatted = closestElement(node, "pre") !== null;
      for (const [index, character] of [...node.data].entries()) {
        if (character !== "\n" || !isPreformatted)
          add(character.replace("\u00a0", " "), [node, index], [node, index + 1]);
        else if (index < node.length - 1 || !endsLine(node)) add("↵", [node, index], [node, index + 1]);
      }
    } else if (!isElement(node) || node.matches(".resize-handle")) return;
    else if (node.localName === "br") {
      startLine(start);
      if (!endsLine(node)) add("↵", start, end);
    } else if (isFrame(node) || isAtom(node) || isIsolated(node)) {
      const isLine = isBlockElement(node);
      if (isLine) isLineOpen = false;
      startLine(start);
      if (isAtom(node)) add(isLine ? "▬" : "◆", start, end);
      else visitFrame(node, start, end);
      if (isLine) isLineOpen = false;
    } else if (isBlockElement(node)) {
      isLineOpen = false;
      const look = looks.find(([selector]) => node.matches(selector))?.[1];
      if (look || ![...node.children].some(isBlockElement)) startLine([node, 0]);
      if (look) add(look, [node, 0], [node, 0]);
      visitChildren(node);
      if (isLineOpen) lineEnd = [node, node.childNodes.length];
      isLineOpen = false;
    } else visitChildren(node);
  };
  const visitFrame = (frame: HTMLElement, start: Point, end: Point) => {
    add("{", start, [frame, 0]);
    const parts = [frame, ...frame.querySelectorAll("*")].filter(isIsolated);
    for (const part of parts.filter((one) => !parts.some((other) => other !== one && other.contains(one)))) {
      add("[", [part, 0], [part, 0]);
      isLineOpen = false;
      isFirstLine = true;
      visitChildren(part);
      isFirstLine = false;
      const border: Point = [
        part.parentNode as Node,
        [...(part.parentNode?.childNodes ?? [])].indexOf(part) + 1,
      ];
      add("]", [part, part.childNodes.length], border);
    }
    add("}", end, end);
  };
  visitChildren(root);
  return tokens;
}

function endsLine(node: Node): boolean {
  for (let next = node.nextSibling; next; next = next.nextSibling) {
    if (isBlockElement(next)) return true;
    if (next.textContent !== "" || isElement(next)) return false;
  }
  return isBlockElement(node.parentNode) || endsLine(node.parentNode as Node);
}
