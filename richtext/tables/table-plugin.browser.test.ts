/*
 * Drives the table plugin in a real browser through its menu, popup, keys, pointer and clipboard,
 * and compares what is left with the expected table. Tables are written as sketches: " / " parts
 * rows, "|" parts cells, and "#" stands before a header row, so "#H|I / a|b" has one header row
 * and one body row. Cells are found by their text, so a step has to name the text that the steps
 * before it left. Many tests type a letter at the end, since the place where it lands shows where
 * the caret was. Clipboard data and pointer events are mostly built by hand, which keeps the tests
 * independent of the system's clipboard.
 */
import { beforeAll, expect, onTestFinished, test, vi } from "vitest";
import { page, server } from "vitest/browser";
import { bindHotkeys, makePortable } from "#richtext/core";
import { deleteRange } from "#richtext/editing";
import { parseDocument, serialize } from "#richtext/html";
import {
  contentOf,
  createEditor,
  findButton,
  modes,
  openPopup,
  pressKeys,
  reopen,
  selectText,
  sendClipboardEvent,
  setCaretAfter,
} from "#richtext/testing";
import { commandsByAction } from "./actions.ts";
import { DeleteCellCommand } from "./commands/cells.ts";
import { ClearTableCommand } from "./commands/content.ts";
import { TableExportService } from "./data/export-service.ts";
import { TablePlugin } from "./table-plugin.ts";
import { choose, clickOn, createTableEditor, findCell, lastTable, sketchOf } from "./testing/tables.ts";

// Some tests measure pixels or compare with the window's height, so the size of the window has to
// be known.
beforeAll(() => page.viewport(1200, 700));

test.each(modes)(
  "a table is inserted, typed in, merged, reopened and split in mode %s",
  { timeout: 90_000 },
  async (mode) => {
    const editor = createEditor({ mode, html: "<div>before</div>", plugins: [new TablePlugin()] });
    const sketch = () => sketchOf(lastTable(editor));
    // Opens the menu with a real right click on the cell, then clicks through the entries in
    // order. Each button is looked up just before its click, because a submenu's entries may not
    // exist until the one above it is open.
    const follow = async (text: string, ...entries: string[]) => {
      await clickOn(editor, findCell(editor, text), "right");
      for (const entry of entries) await clickOn(editor, findButton(editor, entry));
    };
    setCaretAfter(editor, "before");
    editor.triggerEvent("insert-table");
    // Works the popup without a pointer. Shift+Tab and Space set a control before the grid, Tab
    // returns, the arrows go one step down and one to the right, and Enter inserts. That gives two
    // rows by two columns, one of them the header row. The word typed next has to land behind the
    // table.
    await pressKeys("{Shift>}{Tab}{/Shift} {Tab}{ArrowDown}{ArrowRight}{Enter}after");
    expect(sketch()).toBe("#Header 1|Header 2 / Cell 1-1|Cell 1-2");
    expect(editor.getContainer().textContent).toMatch(/^before.*after$/);

    await clickOn(editor, findCell(editor, "Cell 1-1"));
    await pressKeys("{End}{Enter}x");
    // The cell now has two lines, so it is found by its text with the line break. Merging joins
    // the two texts with a space.
    await follow("Cell 1-1\nx", "Cell Operations", "Merge Cells", "Merge Horizontally");
    expect(sketch()).toBe("#Header 1|Header 2 / Cell 1-1\nx Cell 1-2");
    // A set drops equal values, so a size of 1 means that everything reopen returned is the same.
    // The other uses of this check work alike.
    expect(new Set(await reopen(editor)).size).toBe(1);

    await follow("Cell 1-1\nx Cell 1-2", "Cell Operations", "Split Cell", "Split Horizontally");
    // The split left one cell without text, so the empty string finds the new one.
    await clickOn(editor, findCell(editor, ""));
    await pressKeys("new");
    expect(sketch()).toBe("#Header 1|Header 2 / Cell 1-1\nx Cell 1-2|new");
  },
);

test.each(["document", "template"])(
  "an exported table comes back as a %s and keeps its new row",
  async (way) => {
    const editor = createTableEditor("#H|I / a|b / c|d");
    choose(editor, "a", "Cell Operations", "Merge Cells", "Merge Horizontally");
    const exported = parseDocument(editor.getHtml());
    // Changes the parsed document in place; both ways below then serialize that same document.
    makePortable(exported);
    editor.replaceContent(way === "document" ? serialize(exported) : "<div>old</div>");
    // The template goes into a document that has other content, whereas the other way replaces
    // everything.
    if (way === "template") editor.insertContent(serialize(exported));
    // Waits by polling, because the table may become the editor's own div only after the call
    // above has returned.
    await vi.waitFor(() => expect(lastTable(editor).localName).toBe("div"));
    choose(editor, "c", "Add Row", "Add Row Below");
    expect(new Set(await reopen(editor)).size).toBe(1);
    // The merged cell still spans its row as "a b", and the new last row has two empty cells.
    expect(sketchOf(lastTable(editor))).toBe("#H|I / a b / c|d / |");
  },
);

test("the size grid follows the pointer and keeps its size when the pointer leaves", () => {
  const editor = createEditor({ plugins: [new TablePlugin()] });
  findButton(editor, "Insert Table").click();
  const grid = openPopup(editor)?.querySelector<HTMLElement>(".table-size-grid");
  grid?.click();
  // The index counts from 0 and the grid has ten cells to a row, so 23 is 2 * 10 + 3: row 3,
  // column 4.
  grid?.children[23]?.dispatchEvent(new MouseEvent("mousemove"));
  expect(grid?.nextSibling?.textContent).toBe("3 x 4");
  grid?.dispatchEvent(new MouseEvent("mouseleave"));
  // The highlight goes with the pointer, but the size stays, so the click below still inserts 3 by
  // 4. A missing grid would fail here too, since undefined isn't null.
  expect(grid?.querySelector(".selected")).toBeNull();
  grid?.click();
  // The text starts without "#", so the grid alone makes no header row, and it ends with the last
  // cell of row 3.
  expect(sketchOf(lastTable(editor))).toMatch(/^Cell 1-1\|.*\|Cell 3-4$/);
});

// The values are the table before, the cell whose menu opens, the path through the menu and the
// table after. A cell inserted below "b" in "a|b / c|d" takes that column in the next row and
// pushes "d" to the right: "a|b / c||d". Where before and after are equal, the entry must change
// nothing, as when the only row is to be deleted or a cell of the last row has none below to merge
// with. A trailing line break, as in "a<br>", is dropped when cells merge.
test.each([
  ["#H|I / a|b", "H", "Add Row > Add Row Above", "| / #H|I / a|b"],
  ["#H|I / a|b", "a", "Add Row > Add Row Below", "#H|I / a|b / |"],
  ["#H / a|b|c", "c", "Add Column > Add Column Left", "#H| / a|b||c"],
  // A Hebrew table begins at the right.
  ["#א|ב / ג|ד", "ג", "Add Column > Add Column Left", "#א||ב / ג||ד"],
  ["a|b / c|d", "a", "Add Column > Add Column Right", "a||b / c||d"],
  ["a|b", "b", "Insert Cell > Insert Cell Above", " / a|b"],
  ["a|b / c|d", "b", "Insert Cell > Insert Cell Below", "a|b / c||d"],
  ["a|b", "a", "Insert Cell > Insert Cell Right", "a||b"],
  ["a / b", "a", "Delete Elements > Delete Row", "b"],
  ["a|b", "a", "Delete Elements > Delete Row", "a|b"],
  ["a|b / c", "b", "Delete Elements > Delete Column", "a / c"],
  ["a|b / c", "a", "Delete Elements > Delete Column", "b"],
  ["a / b|c", "c", "Delete Elements > Delete Column", "a / b|c"],
  ["a|b", "a", "Delete Elements > Delete Cell", "b"],
  ["a|b / c|d", "b", "Cell Operations > Merge Cells > Merge Vertically", "a|b d / c"],
  ["a|b / c|d", "c", "Cell Operations > Merge Cells > Merge Vertically", "a|b / c|d"],
  ["a<br>|b", "a", "Cell Operations > Merge Cells > Merge Horizontally", "a b"],
  ["#H / a", "a", "Data > Clear Table", "# / "],
])("%s: on %s, %s", (before, cell, entries, after) => {
  const editor = createTableEditor(before);
  choose(editor, cell, ...entries.split(" > "));
  expect(sketchOf(lastTable(editor))).toBe(after);
});

const right = "merge-cells-horizontal";
const down = "merge-cells-vertical";

// The values are the merges, the steps after them and the table as CSV, where the places that a
// merged cell covers are empty. In the first case "a b" covers two columns. A column added to the
// right of "d" falls inside that span, so "a b" grows to three and gives "a b,,,c", while the
// other rows get an empty value: "d,,e,f". Any error in the spans would move a value under the
// wrong heading.
test.each([
  [`a ${right}`, "d add-col-right", "A,,B,C / a b,,,c / d,,e,f / g,,h,i"],
  [`a ${right}`, "c add-col-left", "A,B,,C / a b,,,c / d,e,,f / g,h,,i"],
  [`a ${right}`, "c delete-col", "A,B / a b, / d,e / g,h"],
  [`a ${right}`, "d delete-col", "B,C / a b,c / e,f / h,i"],
  [`a ${right}`, "a b delete-col", "C / c / f / i"],
  [`b ${down}`, "a add-row-below", "A,B,C / a,b e,c / ,, / d,,f / g,h,i"],
  [`b ${down}`, "a delete-row", "A,B,C / d,b e,f / g,h,i"],
  [`b ${down}`, "f delete-row", "A,B,C / a,b e,c / g,h,i"],
  [`b ${down}`, "f insert-cell-bottom", "A,B,C / a,b e,c / d,,f / g,h,,i"],
  [`b ${down}`, `b e ${right}`, "A,B,C / a,b e c f, / d,, / g,h,i"],
  [`b ${down}`, `d ${right}`, "A,B,C / a b e d,,c / ,,f / g,h,i"],
  [`a ${right}, a b ${down}`, "a b d e split-cell-vertical, f delete-col", "A,B / a b d e, / , / g,h"],
])("after %s, %s leaves each value under its heading", (merges, steps, csv) => {
  const editor = createTableEditor("#A|B|C / a|b|c / d|e|f / g|h|i");
  // The same element serves all steps and the export, so the commands have to change the table in
  // place.
  const table = lastTable(editor);
  for (const step of `${merges}, ${steps}`.split(", ")) {
    // The first group is greedy, so the split is at the last space: "a b d e split-cell-vertical"
    // gives the text "a b d e" and the action after it. Cell texts may thus have spaces, but
    // actions may not.
    const [, text = "", action = ""] = /(.*) (.*)/.exec(step) ?? [];
    commandsByAction[action as keyof typeof commandsByAction]({
      editor,
      table,
      cell: findCell(editor, text),
    }).execute();
  }
  expect(new TableExportService().exportToCSV(table).replaceAll("\n", " / ")).toBe(csv);
});

test.each(modes)("merged cells take the room of those that they replace, in mode %s", async (mode) => {
  const editor = createTableEditor("#A|B|C / a|b|c / d|e|f", mode);
  choose(editor, "a", "Cell Operations", "Merge Cells", "Merge Horizontally");
  choose(editor, "c", "Cell Operations", "Merge Cells", "Merge Vertically");
  // The table is measured, then reopened at the end of the pass, so the second pass measures what
  // was saved.
  for (const _ of ["edited", "reopened"]) {
    const leftOf = (text: string) => findCell(editor, text).offsetLeft;
    // Each cell has to start where its heading does. "d" and "e" stand below the merged "a b" and
    // show that its two columns kept their own edges.
    expect(["a b", "c f", "d", "e"].map(leftOf)).toEqual(["A", "C", "A", "B"].map(leftOf));
    const bottomOf = ({ offsetTop, offsetHeight }: HTMLElement) => offsetTop + offsetHeight;
    // A precision of -1 allows a difference of less than 5 px. "c f" spans both body rows, so it
    // ends where "e" does.
    expect(bottomOf(findCell(editor, "c f"))).toBeCloseTo(bottomOf(findCell(editor, "e")), -1);
    expect(new Set(await reopen(editor, 2)).size).toBe(1);
  }
  const emptied = findCell(editor, "d");
  // This leaves not even a line break in the cell, so its height can't come from its content.
  emptied.textContent = "";
  expect(emptied.offsetHeight).toBeCloseTo(findCell(editor, "e").offsetHeight, -1);
});

test("a column beside merged cells takes the width that it is dragged to", () => {
  const editor = createTableEditor("#A|B|C / a|b|c / d|e|f");
  choose(editor, "a", "Cell Operations", "Merge Cells", "Merge Horizontally");
  const cell = findCell(editor, "f");
  cell.click();
  // The first width makes the column wider, the second makes it narrower again, starting from what
  // the first drag left.
  for (const width of [500, 150]) {
    const start = cell.offsetWidth;
    const handle = cell.querySelector(".resize-handle");
    handle?.dispatchEvent(new MouseEvent("mousedown", { clientX: 0, bubbles: true }));
    // The way is counted from the press at 0, not from the last move. Going from 500 to 150, the
    // moves are to 10 and to -350. If they were added up, the column would be 10 px off, which is
    // more than the 5 px allowed below.
    for (const clientX of [10, width - start])
      document.dispatchEvent(new MouseEvent("mousemove", { clientX }));
    document.dispatchEvent(new MouseEvent("mouseup"));
    // The whole column has to follow, including the heading and "c", which stands beside the
    // merged cell.
    for (const text of ["C", "c", "f"]) {
      const difference = findCell(editor, text).offsetWidth - width;
      expect(Math.abs(difference), `${text} at ${width}`).toBeLessThan(5);
    }
  }
});

test("merging keeps links and images, and splitting down gives each row its cell back", () => {
  const editor = createTableEditor('<a href="#a">a</a>|x / <img alt="b">b|y / c|z');
  // "a" merges with the image below it. "c" is in the last row, so its merge has nothing to take
  // and must leave the row alone.
  for (const text of ["a", "c"]) choose(editor, text, "Cell Operations", "Merge Cells", "Merge Vertically");
  expect(contentOf(editor)).toContain('data-rowspan="2"><a href="#a">a</a> <img alt="b">b</div>');
  choose(editor, "a b", "Cell Operations", "Split Cell", "Split Vertically");
  // The content stays in the upper cell, and the second row gets an empty cell before "y". The
  // image has the text "b" in a sketch.
  expect(sketchOf(lastTable(editor))).toBe("a b|x / |y / c|z");
});

// Firefox's driver has no menu key.
test.skipIf(server.browser === "firefox")(
  "Enter over several cells keeps them, and the menu key opens the menu of the caret's cell",
  async () => {
    const editor = createTableEditor("ab|c / d|ef");
    // Selects from the midst of the first cell to the midst of the last, with "c" and "d" in full
    // between them.
    selectText(editor, "bcde");
    // Enter takes out the selected text and starts a line in the first cell, where "x" goes. The
    // menu key then opens the menu, and the arrows and Enter choose the first entry of its first
    // submenu, which adds the empty row above the caret's row.
    await pressKeys("{Enter}x{ContextMenu}{ArrowDown}{ArrowRight}{Enter}");
    expect(sketchOf(lastTable(editor))).toBe("| / a\nx| / |f");
  },
);

test("Enter over a selection that runs into a table keeps its cells", async () => {
  const editor = createTableEditor("a|bc");
  lastTable(editor).insertAdjacentHTML("beforebegin", "<div>xy</div>");
  // Takes "y" from the paragraph, all of "a" and the "b" of "bc". What remains is "x", an empty
  // cell and "c".
  selectText(editor, "yab");
  await pressKeys("{Enter}");
  expect([sketchOf(lastTable(editor)), editor.getContainer().textContent]).toEqual(["|c", "xc"]);
});

test("commands take their change back", () => {
  const editor = createTableEditor("<b>a</b>|b|c");
  // The value is set as a property, which markup doesn't show, so it is compared separately at the
  // end.
  const input = findCell(editor, "c").appendChild(
    Object.assign(document.createElement("input"), { value: "v" }),
  );
  // The attribute is left out of both sides, so the comparison doesn't depend on which cells have
  // it at the moment.
  const html = lastTable(editor).innerHTML.replaceAll(' contenteditable="true"', "");
  // Both commands are made before the first one runs, so undoing that one has to leave the second
  // with a table it can still work on.
  for (const command of [
    new DeleteCellCommand(findCell(editor, "b")),
    new ClearTableCommand(lastTable(editor)),
  ]) {
    command.execute();
    // Without this, a command that did nothing would pass, as there would be nothing to take back.
    expect(sketchOf(lastTable(editor))).not.toBe("a|b|c");
    command.undo();
  }
  expect([lastTable(editor).innerHTML.replaceAll(' contenteditable="true"', ""), input.value]).toEqual([
    html,
    "v",
  ]);
});

test.each(["Delete Table", "Delete Cell"])("%s of the only one leaves a line to type in", async (entry) => {
  const editor = createTableEditor("a");
  setCaretAfter(editor, "a");
  choose(editor, "a", "Delete Elements", entry);
  // There is no table left at this point. If the event opened something that took the focus, "x"
  // would be missing from the document.
  editor.triggerEvent("table-properties");
  await pressKeys("x");
  expect(contentOf(editor)).toBe("<div>x</div>");
});

test("the first marked cell is cut only once the clipboard has its text", async () => {
  const editor = createTableEditor("a|b|c");
  // The first write fails and later ones succeed, which makes the two rounds below differ.
  const write = vi
    .spyOn(navigator.clipboard, "writeText")
    .mockRejectedValueOnce(new Error())
    .mockResolvedValue();
  onTestFinished(() => write.mockRestore());
  editor.triggerEvent("select-all-cells");
  setCaretAfter(editor, "c");
  // All cells were marked before. A plain press on "c" and one with Shift on "b" have to leave "b"
  // as the marked cell, so "a" and "c" survive the cut.
  for (const [text, shiftKey] of [
    ["c", false],
    ["b", true],
  ] as const) {
    findCell(editor, text).dispatchEvent(new MouseEvent("mousedown", { bubbles: true, shiftKey }));
  }
  for (const expected of ["a|b|c", "a||c"]) {
    editor.triggerEvent("cut-selected-cells");
    // Lets the promise of the clipboard settle, since the cell may be emptied only after that. In
    // the first round the write was refused, so the text must still be there.
    await new Promise((resolve) => setTimeout(resolve));
    expect(sketchOf(lastTable(editor))).toBe(expected);
  }
  expect(write).toHaveBeenLastCalledWith("b");
});

test.each([
  ["", "a|b"],
  ["x", "x|b"],
])('a clipboard with the text "%s" pasted into a cell', async (text, expected) => {
  // The text replaces the whole content of the cell, so "a" becomes "x" and not "ax". An empty
  // text leaves the cell as it was.
  const editor = createTableEditor("a|b");
  const read = vi.spyOn(navigator.clipboard, "readText").mockResolvedValue(text);
  onTestFinished(() => read.mockRestore());
  setCaretAfter(editor, "a");
  editor.triggerEvent("paste-cells");
  await new Promise((resolve) => setTimeout(resolve));
  expect(sketchOf(lastTable(editor))).toBe(expected);
});

test("keys of cells reach the caret's cell only, and none from a paragraph", async () => {
  const editor = createTableEditor("a|b");
  editor.getContainer().append(Object.assign(document.createElement("div"), { textContent: "x" }));
  const write = vi.spyOn(navigator.clipboard, "writeText").mockResolvedValue();
  const lifetime = new AbortController();
  // Aborting the signal at the end removes the bindings, so they don't answer the keys of later
  // tests.
  bindHotkeys(editor, editor.getHotkeys(), lifetime.signal);
  onTestFinished(() => {
    write.mockRestore();
    lifetime.abort();
  });
  // The click makes "a" the cell last worked on. The shortcut pressed from the paragraph must not
  // fall back on it, and pressed from "b" it must empty "b" alone.
  await clickOn(editor, findCell(editor, "a"));
  for (const [text, expected] of [
    ["x", "a|b"],
    ["b", "a|"],
  ] as const) {
    setCaretAfter(editor, text);
    await pressKeys("{ControlOrMeta>}{Shift>}x{/Shift}{/ControlOrMeta}");
    await new Promise((resolve) => setTimeout(resolve));
    expect(sketchOf(lastTable(editor))).toBe(expected);
  }
  setCaretAfter(editor, "a");
  // Both presses are Alt+Shift on the same physical key and differ in the character that results.
  // The letter "Ć" has to be left for typing, whereas "Ç" counts as the shortcut for copying.
  const [letter, copy] = ["Ć", "Ç"].map((key) => {
    const modifiers = { altKey: true, shiftKey: true, bubbles: true, composed: true, cancelable: true };
    const press = new KeyboardEvent("keydown", { key, code: "KeyC", ...modifiers });
    editor.getContainer().dispatchEvent(press);
    // Tells whether a binding took the key, since an unhandled press stays uncanceled.
    return press.defaultPrevented;
  });
  expect({ letter, copy }).toEqual({ letter: false, copy: true });
  setCaretAfter(editor, "x");
  // The caret is in the paragraph, so there is no cell to empty and "a" stays.
  editor.triggerEvent("delete-selected-cells");
  expect(sketchOf(lastTable(editor))).toBe("a|");
});

test.each(["", ' data-colspan="2"'])("keys in a table with cells%s keep to their cell", async (merged) => {
  // Written by hand so that the cells can carry a span, which the keys below must not be misled
  // by.
  const table = `<div class="html-editor-table"><div class="table-row">${["ab", "cd", "ef"]
    .map((text) => `<div class="table-cell"${merged}>${text}</div>`)
    .join("")}</div></div>`;
  const editor = createEditor({ html: `${table}<div>gh</div>`, plugins: [new TablePlugin()] });
  const cells = () => sketchOf(lastTable(editor));
  setCaretAfter(editor, "ab");
  // Tab goes to the start of the next cell, so 1 comes before "cd" and 2 before "ef". No cell
  // follows for the third Tab. Shift+Tab then goes back, and 3 lands before the 1: "31cd".
  await pressKeys("{Tab}1{Tab}2{Tab}{Shift>}{Tab}{/Shift}3");
  expect(cells()).toBe("ab|31cd|2ef");
  // These keys are pressed at the edge of a cell or just behind the table, where they would
  // otherwise join the neighbor. Nothing may change.
  for (const [text, keys] of [
    ["ab", "{Delete}"],
    ["31cd", "{Home}{Backspace}"],
    ["gh", "{Home}{Backspace}"],
  ] as const) {
    setCaretAfter(editor, text);
    await pressKeys(keys);
  }
  // Starts in one cell and ends in the next. The typed 4 replaces the text of both, but the cells
  // stay apart: "31c4|f".
  selectText(editor, "d2e");
  await pressKeys("4");
  expect([cells(), editor.getContainer().lastChild?.textContent]).toEqual(["ab|31c4|f", "gh"]);
  // Tab moves between cells, so Escape is needed first to let it leave the editor.
  await pressKeys("{Escape}{Tab}");
  expect(document.activeElement).not.toBe(editor.getContainer());
});

test("everything selected and deleted leaves the empty document, also where it starts with a table", async () => {
  const editor = createTableEditor("a|b");
  editor.getContainer().append("c");
  // The first round starts with a table followed by bare text, the second with the empty document
  // that the first one left.
  for (const [keys, expected] of [
    ["{Delete}", "<div><br></div>"],
    ["x", "<div>x</div>"],
  ] as const) {
    editor.getContainer().focus();
    await pressKeys(`{ControlOrMeta>}a{/ControlOrMeta}${keys}`);
    expect(contentOf(editor)).toBe(expected);
  }
});

test("cells of a merged table are copied in columns", () => {
  const editor = createTableEditor("#H|I|J / a|b|c");
  choose(editor, "a", "Cell Operations", "Merge Cells", "Merge Horizontally");
  selectText(editor, "Ja bc");
  const clipboardData = new DataTransfer();
  sendClipboardEvent(findCell(editor, "c"), "copy", clipboardData);
  // The merged cell fills two columns, so a second tab stands for the covered place and "c" keeps
  // its column. The header row begins with "J", where the selection starts, without tabs for the
  // cells before it.
  expect(clipboardData.getData("text/plain")).toBe("J\na b\t\tc");
});

// The values are the table, the selected text, the pasted cells and the result. Pasting starts at
// the first selected cell and adds what is missing: two columns from "b" on need a third column,
// and two rows from "a" on need another row. A single cell goes in as text instead, so "b" of "ab"
// becomes 1 and the rest of the cell stays.
test.each([
  ["a|b / c|d", "bcd", "1|2 / 3|4", "a|1|2 / c|3|4"],
  ["#H|I / a|b", "a", "1|2 / 3|4", "#H|I / 1|2 / 3|4"],
  ["ab|c", "b", "1", "a1x|c"],
])(
  "cells of a spreadsheet, with a picture of them, go into %s",
  async (sketch, selected, cells, expected) => {
    const editor = createTableEditor(sketch);
    const clipboardData = new DataTransfer();
    const rows = cells.split(" / ").map((row) => row.split("|"));
    // The line break and spaces before each text are part of the markup and must not show up in
    // the cells.
    const html = rows
      .map((row) => `<tr>${row.map((text) => `<td>\n  ${text}</td>`).join("\n")}</tr>`)
      .join("\n");
    clipboardData.setData("text/plain", rows.map((row) => `${row.join("\t")}\r\n`).join(""));
    clipboardData.setData(
      "text/html",
      `<html><head><style>td {}</style></head><body><table>${html}</table></body></html>`,
    );
    // With an image on the clipboard as well, the cells still have to win over the picture.
    clipboardData.items.add(new File(["x"], "image.png", { type: "image/png" }));
    selectText(editor, selected);
    sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
    if (cells === "1") await pressKeys("x");
    expect(sketchOf(lastTable(editor))).toBe(expected);
  },
);

test("cells also go into those of a table from another program", async () => {
  const editor = createTableEditor("a");
  editor.replaceContent(
    "<table><tbody><tr><th>H</th><th>I</th></tr><tr><td>a</td><td>b</td></tr></tbody></table>",
  );
  selectText(editor, "b");
  const clipboardData = new DataTransfer();
  // In plain text, the line break within a cell looks like a new row. The markup has it as a br
  // within the second cell, and the result has to follow the markup, whose closing tags are left
  // out.
  clipboardData.setData("text/plain", "1\t2\n5\n3\t4");
  clipboardData.setData("text/html", "<table><tr><td>1<td>2<br>5<tr><td>3<td>4</table>");
  sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
  // The caret has to end up in the last pasted cell, behind its text: "4x".
  await pressKeys("x");
  const rows = [...editor.getContainer().querySelectorAll("tr")].map((row) =>
    Array.from(row.cells, ({ textContent }) => textContent),
  );
  // Pasting began at "b", in the second column of the second row. The table therefore gets a third
  // column and a third row, with empty cells in the places that nothing was pasted into.
  expect(rows).toEqual([
    ["H", "I", ""],
    ["a", "1", "2\n5"],
    ["", "3", "4x"],
  ]);
  // Otherwise, the line break wouldn't show.
  expect(editor.getContainer().querySelector("td:nth-child(3)[style*=pre-wrap]")?.textContent).toBe("2\n5");
});

test("Tab and a click select a placeholder, and Delete empties marked cells once", async () => {
  const editor = createTableEditor("Cell 1-1|Cell 1-2|c");
  const cells = () => sketchOf(lastTable(editor));
  await clickOn(editor, findCell(editor, "Cell 1-1"));
  // The click selects the whole placeholder, so "a" replaces it. Tab does the same in the next
  // cell for "b".
  await pressKeys("a{Tab}b");
  expect(cells()).toBe("a|b|c");
  editor.triggerEvent("select-all-cells");
  await pressKeys("{Delete}");
  expect(cells()).toBe("||");
  // The caret stayed in the second cell when all were emptied, so "xy" goes there and "z" into the
  // third.
  await pressKeys("xy{Tab}z");
  editor.triggerEvent("select-all-cells");
  // Typing ends the marking. Backspace then takes out the "w" and nothing else; if the cells were
  // still marked, they would all be emptied.
  await pressKeys("w{Backspace}");
  expect(cells()).toBe("|xy|z");
});

test("marked cells are cut together, and can be pasted back or as a table", () => {
  const editor = createTableEditor("a|<b>b</b>|c / d|e|f");
  lastTable(editor).insertAdjacentHTML("afterend", "<div>x</div>");
  const clipboardData = new DataTransfer();
  setCaretAfter(editor, "f");
  // The cells are pressed out of order, yet their text comes out by rows and columns: "b" and "c",
  // then "e" and "f".
  for (const text of ["f", "c", "e", "b"])
    findCell(editor, text).dispatchEvent(new MouseEvent("mousedown", { bubbles: true, shiftKey: true }));
  sendClipboardEvent(editor.getContainer(), "cut", clipboardData);
  expect(sketchOf(lastTable(editor))).toBe("a|| / d||");
  expect(clipboardData.getData("text/plain")).toBe("b\tc\ne\tf");
  sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
  expect(sketchOf(lastTable(editor))).toBe("a|b|c / d|e|f");
  // Outside a table, the same data becomes a table of its own, with the bold text kept.
  setCaretAfter(editor, "x");
  sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
  expect([sketchOf(lastTable(editor)), lastTable(editor).querySelectorAll("b").length]).toEqual([
    "b|c / e|f",
    1,
  ]);
});

test("cells that were marked one by one go back to their places, and leave those between them alone", () => {
  const editor = createTableEditor("a|b|c / d|e|f / g|h|i");
  const clipboardData = new DataTransfer();
  setCaretAfter(editor, "b");
  // No two of these share a row or a column, so the block around them also holds six cells that
  // weren't marked.
  for (const text of ["b", "d", "i"])
    findCell(editor, text).dispatchEvent(new MouseEvent("mousedown", { bubbles: true, shiftKey: true }));
  sendClipboardEvent(editor.getContainer(), "cut", clipboardData);
  expect(sketchOf(lastTable(editor))).toBe("a||c / |e|f / g|h|");
  sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
  expect(sketchOf(lastTable(editor))).toBe("a|b|c / d|e|f / g|h|i");
  // As in another window, which doesn't know them from here.
  selectText(editor, "c");
  // Another copy takes the place of what this editor last copied, so the older data now has to
  // stand on its own.
  sendClipboardEvent(editor.getContainer(), "copy", new DataTransfer());
  const other = createTableEditor("1|2|3 / 4|5|6 / 7|8|9");
  // "2" has the place in its table that "b" had in the other, so each of the three lands where it
  // came from: row 1 column 2, row 2 column 1 and row 3 column 3. The places between them don't
  // overwrite anything.
  setCaretAfter(other, "2");
  sendClipboardEvent(other.getContainer(), "paste", clipboardData);
  expect(sketchOf(lastTable(other))).toBe("1|b|3 / d|5|6 / 7|8|i");
  expect(clipboardData.getData("text/html")).toMatch(/<tr[^>]*><td/);
});

test("cells that were copied in an editor without tables replace all others, whatever was copied before", () => {
  const { outerHTML: html } = lastTable(createTableEditor("1|2 / 3|4"));
  const editor = createTableEditor("ab|c / d|e");
  // This earlier copy must not be mistaken for the one pasted below.
  selectText(editor, "bc");
  sendClipboardEvent(editor.getContainer(), "copy", new DataTransfer());
  // This editor has no table plugin, so the table is plain content to it when it is copied.
  const other = createEditor({ html });
  const clipboardData = new DataTransfer();
  selectText(other, "1234");
  // A dispatched event doesn't make the browser fill the clipboard, so the test supplies the plain
  // text itself. Several tests below do the same.
  clipboardData.setData("text/plain", "1\t2\n3\t4");
  sendClipboardEvent(other.getContainer(), "copy", clipboardData);
  setCaretAfter(editor, "ab");
  sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
  expect(sketchOf(lastTable(editor))).toBe("1|2 / 3|4");
});

test("a drag out of a table within a cell doesn't empty that cell", async () => {
  const editor = createTableEditor("a|x");
  const outer = findCell(editor, "x");
  outer.insertAdjacentHTML(
    "beforeend",
    '<div class="html-editor-table"><div class="table-row"><div class="table-cell">bc</div></div></div>',
  );
  // The presses go from the inner cell to the one around it, as in a drag that leaves the inner
  // table.
  for (const cell of [outer.querySelector(".table-cell"), outer])
    cell?.dispatchEvent(new MouseEvent("mousedown", { bubbles: true, shiftKey: true }));
  // Delete has to take this "c" alone. If the outer cell counted as marked, its "x" and the inner
  // "b" would go too.
  selectText(editor, "c");
  await pressKeys("{Delete}");
  expect(outer.textContent).toBe("xb");
});

test("cells are marked in one table at a time, wherever the caret was", () => {
  const editor = createTableEditor("a|b");
  const table = lastTable(editor);
  const other = table.cloneNode(true) as HTMLElement;
  table.after(other);
  // Goes through both tables in one run of Shift presses. Reaching the second has to end the
  // marking in the first, so the cut empties the copy alone.
  for (const cell of editor.getContainer().querySelectorAll(".table-cell"))
    cell.dispatchEvent(new MouseEvent("mousedown", { bubbles: true, shiftKey: true }));
  sendClipboardEvent(editor.getContainer(), "cut", new DataTransfer());
  expect([table, other].map(sketchOf)).toEqual(["a|b", "|"]);
});

test("an arrow key leaves a clicked cell, whatever its handle", async () => {
  const editor = createTableEditor("ab|c");
  // The click puts a resize handle into the cell. The arrow key must not stop at it, so one press
  // from the end of "ab" reaches the start of "c".
  findCell(editor, "ab").click();
  setCaretAfter(editor, "ab");
  await pressKeys("{ArrowRight}x");
  expect(sketchOf(lastTable(editor))).toBe("ab|xc");
});

test("text that was cut across rows, from the midst of one, replaces no other when it is pasted", () => {
  const editor = createTableEditor("aa|bbcc / dd|eeff");
  selectText(editor, "ccddee");
  const clipboardData = new DataTransfer();
  clipboardData.setData("text/plain", String(editor.getSelector().getLiveSelection()));
  sendClipboardEvent(editor.getContainer(), "copy", clipboardData);
  editor.edit(deleteRange);
  sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
  // The selection began within "bbcc", so it comes back as three lines of text behind "bb". The
  // cell that held "dd" stays empty, and "ff" is untouched.
  expect(sketchOf(lastTable(editor))).toBe("aa|bbcc\ndd\nee / |ff");
});

test("text that was cut across two cells can be pasted back", async () => {
  const editor = createTableEditor("ab|cd");
  selectText(editor, "bc");
  const clipboardData = new DataTransfer();
  clipboardData.setData("text/plain", String(editor.getSelector().getLiveSelection()));
  sendClipboardEvent(editor.getContainer(), "cut", clipboardData);
  // The browser doesn't act on a dispatched cut, so the key makes sure that the text is gone.
  await pressKeys("{Delete}");
  sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
  await pressKeys("x");
  // Each part went back to its own cell, "b" behind "a" and "c" before "d", and the caret is
  // behind the "c".
  expect(sketchOf(lastTable(editor))).toBe("ab|cxd");
});

test.each([
  ["only reaches", "abc", "ab"],
  ["starts behind", "bcd", "cd"],
])("a cell that a copied selection %s isn't pasted", (_, selected, copied) => {
  const editor = createTableEditor("ab|cd / ef|gh");
  const clipboardData = new DataTransfer();
  selectText(editor, selected);
  const range = editor.getRange() as Range;
  // The selection now touches one cell without taking any of its text: it ends at offset 0 of
  // "cd", or starts at offset 2, behind the last letter of "ab".
  if (copied === "ab") range.setEnd(range.endContainer, 0);
  else range.setStart(range.startContainer, 2);
  editor.getSelector().select(range);
  clipboardData.setData("text/plain", `${copied}\t`);
  sendClipboardEvent(editor.getContainer(), "copy", clipboardData);
  setCaretAfter(editor, "gh");
  sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
  // One cell remains, so it is added as text behind "gh", without the tab that the plain text ends
  // with.
  expect(sketchOf(lastTable(editor))).toBe(`ab|cd / ef|gh${copied}`);
});

test("copied cells keep their formats in other cells", async () => {
  const editor = createTableEditor("<b>a</b>|b / c|d");
  const clipboardData = new DataTransfer();
  clipboardData.setData("text/plain", "a\tb");
  // Copying and pasting use the same data: "a" and "b" go over "c" and "d", and the bold "a" is
  // there twice afterwards.
  for (const [text, type] of [
    ["ab", "copy"],
    ["c", "paste"],
  ] as const) {
    selectText(editor, text);
    sendClipboardEvent(editor.getContainer(), type, clipboardData);
  }
  await pressKeys("x");
  expect(sketchOf(lastTable(editor))).toBe("a|b / a|bx");
  expect(lastTable(editor).querySelectorAll("b")).toHaveLength(2);
});

test("Up and Down go through the lines of a cell, then to the one above or below, and out of the table", async () => {
  const editor = createTableEditor("ab|cd / e<br>f|g / h|i");
  lastTable(editor).insertAdjacentHTML("beforebegin", "<div>x</div>");
  lastTable(editor).insertAdjacentHTML("afterend", "<div>y</div>");
  setCaretAfter(editor, "a");
  // Entering a cell puts the caret at its start, so 1 comes before "e". The next press stays in
  // the cell and goes to its second line, where 2 lands behind "f". Then 3 comes before "h", and
  // the last press leaves the table for the line below.
  await pressKeys("{ArrowDown}1{ArrowDown}2{ArrowDown}3{ArrowDown}4");
  setCaretAfter(editor, "h");
  // On the way up, a cell is entered at the start of its last line, so 5 comes before "f". Then 6
  // goes into the line above, 7 before "ab" and 8 behind "x".
  await pressKeys("{ArrowUp}5{ArrowUp}6{ArrowUp}7{ArrowUp}8");
  expect(sketchOf(lastTable(editor))).toBe("7ab|cd / 16e\n5f2|g / 3h|i");
  expect(
    [lastTable(editor).previousSibling, lastTable(editor).nextSibling].map((line) => line?.textContent),
  ).toEqual(["x8", "y4"]);
});

test("Down keeps the caret in view", async () => {
  const editor = createTableEditor(["x", ...Array(80).fill("a"), "y"].join(" / "));
  setCaretAfter(editor, "x");
  // There are 82 rows, so 81 presses lead from the first to the last, far more than the window can
  // show at once.
  await pressKeys("{ArrowDown}".repeat(81));
  expect(findCell(editor, "y").getBoundingClientRect().bottom).toBeLessThanOrEqual(innerHeight);
});

test("where a document isn't editable, links in cells work, and a right click opens the browser's menu", () => {
  const editor = createTableEditor("a|b");
  editor.getContainer().contentEditable = "false";
  // The result of dispatchEvent is false once a listener has canceled the event, so true means
  // that the browser may go on with it.
  const isLeftToBrowser = (type: string) =>
    findCell(editor, "a").dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true }));
  expect(["click", "contextmenu"].map(isLeftToBrowser)).toEqual([true, true]);
});

test("keys sent to a cell move to its neighbors without wrapping, unless they compose a word", () => {
  const editor = createTableEditor("#H|I / a|b");
  const press = (text: string, key: string, composing = {}) => {
    setCaretAfter(editor, text);
    // The event goes straight to the cell, so what happens is the plugin's doing and not the
    // browser's own caret movement.
    const event = new KeyboardEvent("keydown", { key, bubbles: true, cancelable: true, ...composing });
    findCell(editor, text).dispatchEvent(event);
    return [editor.getRange()?.startContainer.textContent, event.defaultPrevented];
  };
  // While a word is being composed, the arrow belongs to the input method, so the caret stays and
  // the key isn't canceled.
  expect(press("b", "ArrowUp", { keyCode: 229, isComposing: true })).toEqual(["b", false]);
  // Tab in "I" stays there, although a row follows, and the key is still canceled.
  expect([press("b", "ArrowUp"), press("a", "Tab"), press("I", "Tab"), press("a", "ArrowDown")]).toEqual([
    ["I", true],
    ["b", true],
    ["I", true],
    // It adds a line below the table.
    ["", true],
  ]);
});

test("the handle follows the click and stops at 50 px; removing the plugin leaves nothing of it", () => {
  const editor = createTableEditor("a|b");
  for (const text of ["a", "b"]) findCell(editor, text).click();
  const handles = editor.getContainer().querySelectorAll(".resize-handle");
  // The second click moved the handle to "b" and left none in "a".
  expect(handles).toHaveLength(1);
  // The pointer goes 1000 px to the left, much more than the cell is wide, so the lower limit
  // applies.
  handles[0]?.dispatchEvent(new MouseEvent("mousedown", { clientX: 1000 }));
  for (const type of ["mousemove", "mouseup"]) document.dispatchEvent(new MouseEvent(type, { clientX: 0 }));
  expect(findCell(editor, "b").style.width).toBe("50px");

  // Comes before the removal, so that anything it opens has to go with the plugin. The event after
  // the removal must find nothing that still answers it.
  editor.triggerEvent("sort-table");
  editor.remove("table");
  editor.triggerEvent("insert-table");
  expect(document.querySelector(".popup, .context-menu, .resize-handle, .toolbar-button")).toBeNull();
});
