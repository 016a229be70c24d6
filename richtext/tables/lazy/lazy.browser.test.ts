/*
 * Runs lazy, imported and filled tables through the editor's dialogs, with `fetch` answered from
 * memory. The tests compare a short sketch of the last table, in which `#` marks a header row, `|`
 * separates cells and ` / ` separates rows. Between them they cover how sources become text, what
 * a failed load leaves behind, and which of two overlapping loads counts.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { createEditor, reopen } from "#richtext/testing";
import { TablePlugin } from "../table-plugin.ts";
import {
  choose,
  createTableEditor,
  findCell,
  findField,
  lastTable,
  sketchOf,
  submit,
} from "../testing/tables.ts";

/**
 * Changes the document's title if it ever runs as markup. It has no double quotes, so it fits into
 * a JSON string unescaped.
 */
const hostile = "<img src=x onerror=document.title='ran'>";
/**
 * The first table has no id and is what an empty selector finds. Its script must vanish from the
 * text, and the line break in `a\n b` must become one space. The `<p>` is there to be matched
 * without holding a table.
 */
const page = `<script>document.title='ran'</script>${hostile}
  <table><tr><td>H</td></tr><tr><td> a\n b ${hostile}<script>code</script></td></tr></table>
  <table id="one"><tr><th>only</th></tr></table><p></p>`;

/** Answers from `files`, and with 404 for any other address. */
function serve(files: Record<string, string | Promise<string>>): void {
  const original = window.fetch;
  const spy = vi.spyOn(window, "fetch").mockImplementation(async (url, options) => {
    // The editor's translations still come from the real `fetch`; otherwise they would get a 404.
    if (String(url).includes("locales/")) return original(url, options);
    const body = await files[String(url)];
    // Only `undefined` means a missing file, so an empty string is delivered with status 200.
    return new Response(body, { status: body === undefined ? 404 : 200 });
  });
  onTestFinished(() => spy.mockRestore());
}

const html = (selector: string) => ({ "Import Type": "html", "CSS Selector (for HTML)": selector });

// In the first case the columns come out as `a|b`, without the `c` of the second record; `null`
// becomes an empty cell, while 0 is kept.
test.each([
  [{}, `[{"a": "${hostile}", "b": 0}, {"a": null, "b": [1, {}], "c": 2}]`, `#a|b / ${hostile}|0 / |1,{}`],
  [{}, "{}", "Нет данных"],
  [{ "Import Type": "csv", "First row contains headers": false }, 'a, "b ""c"""\r\nd', 'a|b "c" / d'],
  [html(""), page, "#H / a b"],
  [html("body > #one"), page, "#only / only"],
  [html("p"), page, "Таблица не найдена"],
  [html(".missing"), page, "Ошибка импорта: Таблица не найдена по селектору: .missing"],
])("a new table with %j shows its source as text", async (fields, body, sketch) => {
  // Only HTML pages go through the proxy, with the address encoded: `a/b` is requested as
  // `/raw?url=a%2Fb`.
  serve({ ["CSS Selector (for HTML)" in fields ? "/raw?url=a%2Fb" : "a/b"]: body });
  const editor = createEditor({ plugins: [new TablePlugin({ proxyUrl: "/raw?url=" })] });
  editor.triggerEvent("insert-lazy-table");
  submit(editor, { ...fields, "Data URL": "a/b" }, "Insert Table");
  await expect.poll(() => sketchOf(lastTable(editor))).toBe(sketch);
  // A set of size one means that everything `reopen` returned is equal, so reopening doesn't alter
  // the document.
  expect(new Set(await reopen(editor)).size).toBe(1);
  expect([editor.getContainer().querySelector("img, script"), document.title === "ran"]).toEqual([
    null,
    false,
  ]);
});

test("a reopened lazy table keeps its source, and failed loads keep its rows", async () => {
  serve({ good: "H\tI\na\tb", broken: '"open', empty: "", page: "<!DOCTYPE html>" });
  const editor = createEditor({ plugins: [new TablePlugin()] });
  const sketch = () => sketchOf(lastTable(editor));
  editor.triggerEvent("insert-lazy-table");
  submit(editor, { "Import Type": "csv", "Data URL": "good", "CSV Delimiter": "\t" }, "Insert Table");
  expect(sketch()).toBe("Загрузка данных...");
  await expect.poll(sketch).toBe("#H|I / a|b");

  // Each step expects the address submitted by the step before, even where that load failed,
  // because the address is stored before loading. Only the address is entered, so the last step
  // can split `H|I` only if the CSV format and the tab were kept in the table. Messages don't pile
  // up either.
  for (const [stored, url, expected] of [
    ["good", "gone", "Ошибка загрузки: HTTP 404 / #H|I / a|b"],
    ["gone", "broken", "Ошибка загрузки: Invalid CSV format / #H|I / a|b"],
    ["broken", "empty", "Нет данных / #H|I / a|b"],
    ["empty", "page", "Ошибка загрузки: Invalid CSV format / #H|I / a|b"],
    ["page", "good", "#H|I / a|b"],
  ] as const) {
    await reopen(editor, 1);
    lastTable(editor).click();
    editor.triggerEvent("edit-lazy-table");
    expect(findField(editor, "Data URL").value).toBe(stored);
    submit(editor, { "Data URL": url }, "Update Table");
    await expect.poll(sketch).toBe(expected);
  }
});

test("a document saved during a fill has the old rows, and an overtaken fill is ignored", async () => {
  // The promise's executor runs at once, so `answer` already resolves the slow file when it is
  // called below.
  let answer = (_body: string) => {};
  serve({ slow: new Promise((resolve) => (answer = resolve)) });
  const editor = createTableEditor("mine");
  const [saved, mine] = [editor.getHtml(), findCell(editor, "mine")];
  // The second fill is started from the cell with the pending text, since the old cell is hidden
  // while the first fill waits.
  for (const [cell, url] of [
    ["mine", "slow"],
    ["Загрузка данных...", "gone"],
  ] as const) {
    choose(editor, cell, "Data", "Fill Table");
    submit(editor, { "Data URL": url }, "Fill Table");
    expect([editor.getHtml(), mine.checkVisibility()]).toEqual([saved, false]);
  }
  await expect.poll(() => sketchOf(lastTable(editor))).toContain("404");
  // The fake `fetch` ignores the abort signal, so this body does reach the loader, which has to
  // drop it by checking the signal itself.
  answer('[{"late": 1}]');
  await editor.waitForDOMStabilization();
  expect(sketchOf(lastTable(editor))).toBe("Ошибка загрузки: HTTP 404 / mine");
  // Unlike a lazy table, a filled one doesn't remember its address.
  expect(lastTable(editor).dataset.lazyUrl).toBeUndefined();
});
