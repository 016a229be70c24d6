import { expect, onTestFinished, test, vi } from "vitest";
import { createEditor, expectHarmless, findButton, hostileHtml, openPopup } from "#richtext/testing";
import { ExportPlugin } from "./export-plugin.ts";
import { ExportService } from "./export-service.ts";
import { htmlToMarkdown, stripTags } from "./text-formats.ts";

const row = (...cells: string[]) =>
  `<div class="table-row">${cells.map((text) => `<div class="table-cell">${text}</div>`).join("")}</div>`;

test.each([
  ["<div>one\n</div>\n<div>\n  <br>\n</div>\n<div>two</div>", "one\n\n\n\ntwo\n\n", "one\n\ntwo"],
  [
    "<div>one</div><div>two<h2>a<br>b</h2>c<br>d</div>",
    "one\n\ntwo\n\n## a b\n\nc  \nd\n\n",
    "one\ntwo\na\nb\nc\nd",
  ],
  ["<h2>a</h2><p>he<b>ll</b>o <code>x</code></p>", "## a\n\nhe**ll**o `x`\n\n", "a\nhello x"],
  ["<ol><li>a<ul><li>b</li></ul></li><li>c</li></ol>", "1. a\n- b\n\n2. c\n\n", "a\nb\nc"],
  ['<a>x</a><img src="p.png"><hr>', "[x]()![](p.png)\n\n---\n\n", "x"],
  [
    '<div class="code-header">js</div><pre><code class="language-js">a\n  ```</code></pre>',
    "````js\na\n  ```\n````\n\n",
    "a\n  ```",
  ],
  [
    `<div>x</div><div><div class="html-editor-table">${row("a", "b|")}${row("c<br>d", "")}</div></div>`,
    "x\n\n| a | b\\| |\n| --- | --- |\n| c d |  |\n\n",
    "x\na\tb|\nc d\t",
  ],
  [
    `<div class="html-editor-table">${row("a", "b")}${row("c").replace("cell", 'cell" data-colspan="2')}</div>`,
    "| a | b |\n| --- | --- |\n| c |  |\n\n",
    "a\tb\nc\t",
  ],
  ['<span class="format-bold">a <i class="format-italic">b</i></span>', "**a *b***", "a b"],
  ["<table><tr><th>a<tr><td>b<td>c</table>", "| a |\n| --- | --- |\n| b | c |\n\n", "a\nb\tc"],
])("%s as Markdown and as text", (html, markdown, text) => {
  expect([htmlToMarkdown(html), stripTags(html)]).toEqual([markdown, text]);
});

test("the page is indented, but not inside pre", () => {
  expect(
    new ExportService(() => ["a.css"]).formatHTML("<div>x</div><pre>a\n  b</pre><p>y</p>"),
  ).toBe(`<!DOCTYPE html>
<html>
  <head>
    <meta charset="UTF-8">
    <link rel="stylesheet" href="a.css">
  </head>
  <body>
    <div>x
    </div>
    <pre>a
  b</pre>
    <p>y
  </p>
  </body>
</html>`);
});

test("the menu saves a file; a printout has the editor's look and runs nothing; a blocked window is reported", async () => {
  const editor = createEditor({ html: '<div class="format-bold">a</div>', plugins: [new ExportPlugin()] });
  const choose = (label: string) => {
    editor.triggerEvent("export");
    findButton(editor, label).click();
  };
  const click = vi.spyOn(HTMLAnchorElement.prototype, "click").mockReturnValueOnce();
  choose("Markdown File");
  const { download, href } = click.mock.contexts[0] as HTMLAnchorElement;
  expect([download, await (await fetch(href)).text()]).toEqual(["document.md", "a\n\n"]);

  const frame = document.body.appendChild(document.createElement("iframe"));
  onTestFinished(() => frame.remove());
  const page = frame.contentWindow as Window;
  const print = vi.spyOn(page, "print").mockReturnValue();
  vi.spyOn(window, "open").mockReturnValueOnce(page).mockReturnValueOnce(null);
  const table = `<div class="html-editor-table" style="width: 4000px"><div class="table-header-row"><div class="table-header-cell">Sum</div></div>
    <div class="table-row"><div class="table-cell">1</div></div></div><img class="svg-chart" width="800" height="400">`;
  vi.spyOn(editor, "getHtml").mockReturnValue(editor.getHtml() + table + hostileHtml);
  choose("Print / PDF File");
  const look = () => page.getComputedStyle(page.document.querySelector("div") ?? frame);
  await expect.poll(() => [look().fontWeight, look().color]).toEqual(["700", "rgb(17, 24, 39)"]);
  await expectHarmless(page.document.body);
  expect(print).toHaveBeenCalledOnce();
  // Browsers repeat the header of a real table.
  expect(page.document.querySelector("thead")?.textContent.trim()).toBe("Sum");
  expect(page.document.querySelector("table")?.offsetWidth).toBeLessThan(4000);
  // Word processors would cut off a wider one.
  expect(page.document.querySelector(".svg-chart")?.getAttribute("width")).toBe("600");

  const report = vi.spyOn(editor, "showErrorNotification");
  choose("Print / PDF File");
  expect(report).toHaveBeenCalledWith("Failed to export: Failed to open print window");
  expect(openPopup(editor)).toBeDefined();
});
