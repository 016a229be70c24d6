import type { Sketch } from "./sketch.ts";

// What a plain text editor would do with a sketch of a document. "#" and "•" at the start of a line are its look.

const lineStart = /(^|[¶[])[#•]?$/;

/** Deletes the selection. The unbalanced brackets in it are cells that it enters or leaves, and stay. */
function remove({ text, from: start, to }: Sketch): Sketch {
  // Of a cell that it starts behind, nothing is selected.
  const isEmpty = text[start - 1] === "[";
  const touchedCell = (!isEmpty && /^\][\]}]*(¶[#•]?)?[{[]*/.exec(text.slice(start, to))?.[0]) || "";
  const from = start + touchedCell.length < to ? start + touchedCell.length : start;
  if (from === to) return { text, from, to };
  // Nothing is selected of the line or table that it ends in front of.
  const touched = /(¶([#•]|\{\[)?|(?<=[^¶#•[▬}])↵)$/.exec(text.slice(from, to))?.[0] ?? "";
  const trimmed = text.slice(from, to - touched.length);
  const end = /[^¶#•]/.test(touched === "↵" ? trimmed.replace(/↵$/, "") : trimmed) ? to - touched.length : to;
  const selected = text.slice(from, end);
  const kept = unbalanced(selected);
  const [before, after] = [text.slice(0, from), text.slice(end)];
  if (kept !== "") {
    const end = /}[^{}]*(¶[#•]?)[^{}¶▬]*$/.exec(selected)?.[1] ?? "";
    const border = `${kept.startsWith("{") ? "¶" : ""}${kept.replaceAll("}{", "}¶{")}${end}`;
    return caretAt(before + border + after, from);
  }
  // An empty line gives way to the one that is joined with it.
  const line = lineStart.exec(before);
  if (line && /^¶/.test(selected) && !/[}▬]$/.test(selected)) {
    const start = before.length - (line[0].length - (line[1]?.length ?? 0));
    const look = /¶([#•]?)[^¶]*$/.exec(selected)?.[1] ?? "";
    return caretAt(before.slice(0, start) + look + after, start + look.length);
  }
  return caretAt(before + after, from);
}

/** Lines that are selected up to the start of the next one go whole. */
function removeSelected(sketch: Sketch): Sketch {
  const rest = remove(sketch);
  const isWhole = /[^¶#•].*¶[#•]?$/.test(sketch.text.slice(sketch.from, sketch.to));
  const isEmpty = lineStart.test(rest.text.slice(0, rest.from)) && rest.text[rest.from] === "¶";
  return isWhole && isEmpty ? forwardDelete(rest) : rest;
}

export function type(sketch: Sketch, typed: string): Sketch {
  const { text, from } = remove(sketch);
  return caretAt(text.slice(0, from) + typed + text.slice(from), from + typed.length);
}

export function enter(sketch: Sketch): Sketch {
  const { text, from } = remove(sketch);
  const [before, after] = [text.slice(0, from), text.slice(from)];
  if (before.lastIndexOf("[") > before.lastIndexOf("]")) return type({ text, from, to: from }, "↵");
  const look = /(?:^|¶)([#•]?)[^¶]*$/.exec(before)?.[1] ?? "";
  const [isStart, isEnd] = [lineStart.test(before), /^(¶|$)/.test(after)];
  if (isStart && isEnd && look === "•") return caretAt(before.slice(0, -1) + after, from - 1);
  if (isStart && !isEnd && look === "#") return caretAt(`${before.slice(0, -1)}¶#${after}`, from + 1);
  const next = isEnd && look === "#" ? "" : look;
  return caretAt(`${before}¶${next}${after}`, from + 1 + next.length);
}

export function backspace(sketch: Sketch): Sketch {
  const { text, from, to } = sketch;
  if (from < to) return removeSelected(sketch);
  const before = text.slice(0, from);
  const line = lineStart.exec(before);
  if (!line) return remove({ text, from: from - 1, to });
  const look = line[0].replace(/[¶[]/, "");
  const start = from - look.length;
  const isFirstItem = look === "•" && !/(^|¶)•[^¶]*¶$/.test(text.slice(0, start));
  if (isFirstItem) return caretAt(text.slice(0, start) + text.slice(from), start);
  if (text[start - 1] !== "¶") return sketch;
  if (text[start - 2] === "▬")
    return caretAt(
      text.slice(0, start - 2).replace(/¶$/, "") + (start > 2 ? "¶" : "") + text.slice(start),
      from - (start > 2 ? 2 : 2),
    );
  if (text[start - 2] !== "}") return remove({ text, from: start - 1, to });
  // No deletion crosses the border of a table, but an empty line beside it goes.
  const isEmpty = /^(¶|$)/.test(text.slice(from));
  return isEmpty ? caretAt(text.slice(0, start - 1) + text.slice(from), start - 3) : sketch;
}

export function forwardDelete(sketch: Sketch): Sketch {
  const { text, from, to } = sketch;
  if (from < to) return removeSelected(sketch);
  const next = text.slice(from);
  if (next === "" || next.startsWith("]")) return sketch;
  if (!next.startsWith("¶")) return remove({ text, from, to: from + 1 });
  if (next.startsWith("¶▬")) return caretAt(text.slice(0, from) + next.slice(2), from);
  const isEmpty = lineStart.test(text.slice(0, from));
  if (next.startsWith("¶{")) {
    const start = from - (/[#•]$/.test(text.slice(0, from)) ? 1 : 0);
    return isEmpty ? caretAt(text.slice(0, start) + next.slice(1), start + 2) : sketch;
  }
  return remove({ text, from, to: from + (/^¶[#•]/.exec(next)?.[0].length ?? 1) });
}

/** A rule or the like gets a line of its own, within an item if need be, and the caret the line behind it. */
export function insertBlock(sketch: Sketch): Sketch {
  const { text, from } = remove(sketch);
  const after = text.slice(from).replace(/^↵/, "");
  const isEnd = /^(¶|\]|$)/.test(after);
  const before = isEnd ? text.slice(0, from) : text.slice(0, from).replace(/↵$/, "");
  const look = /(?:^|[¶[])([#•]?)[^¶[]*$/.exec(before)?.[1] ?? "";
  if (look === "•") return caretAt(`${before}¶▬¶${after}`, before.length + 3);
  const start = lineStart.test(before) ? before.replace(/#$/, "") : `${before}¶`;
  const rest = isEnd ? after : look + after;
  return caretAt(`${start}▬¶${rest}`, start.length + 2 + (/^[#•]/.test(rest) ? 1 : 0));
}

/** Only the look of the first line stays. */
export function replaceAll({ text }: Sketch, typed: string): Sketch {
  const look = /^¶*(#?)/.exec(text)?.[1] ?? "";
  return caretAt(look + typed, look.length + typed.length);
}

function unbalanced(selected: string): string {
  let rest = selected.replace(/[^[\]{}]/g, "");
  for (let length = -1; length !== rest.length; ) {
    length = rest.length;
    rest = rest.replace(/\{(\[\])*\}/g, "");
  }
  return rest;
}

function caretAt(text: string, place: number): Sketch {
  return { text, from: place, to: place };
}
