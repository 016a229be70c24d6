/*
 * Runs the rich-text control in a real browser, in a form and in a grid, with actual key presses
 * and clicks. Each test mounts its own form, acts on it, and compares three things: the document
 * shown, the value stored and the changes sent. Loading, storing and answering are asynchronous,
 * so most results are polled. Where nothing may happen, the test checks that the list of changes
 * is still empty.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import type { ControlDefinition } from "#forms/protocol";
import { column } from "../grid/sample.ts";
import { field } from "../sample/sample-form.ts";
import { findSeriousViolations, inside, mountForm, settle, shownError } from "../testing/mount-form.ts";
import { mountGrid } from "../testing/mount-grid.ts";

/**
 * The property is required, which the test of an emptied document relies on. Controls in `more`
 * come before the editor and may show the same property.
 */
async function mount(report: string | undefined, enabledPlugins: string[], more: ControlDefinition[] = []) {
  const form = await mountForm({
    schema: {
      type: "object",
      required: ["report"],
      properties: { report: { type: "string", qvFormat: { presentationType: "richtext" } } },
    },
    data: { report },
    controls: [...more, field("richtext-editor", "report", "Report", { rtf: { enabledPlugins } })],
  });
  const control = form.control("report");
  // Drops line breaks and the spaces after them, so that expected HTML can be written on one line.
  // A missing value reads as "".
  const stored = () => String(form.host.getData().report ?? "").replace(/\n */g, "");
  return { ...form, control, stored };
}

test("opening, a theme and a locale send no change; only enabled plugins show; nothing hostile stays", async () => {
  const { root, control, sent } = await mount('old <b>text</b><img src="x" onerror="alert(1)">', [
    "lists",
    "tables",
  ]);
  const titles = () => [...control.shadowRoot.querySelectorAll("button")].map(({ title }) => title);
  // "tables" is not among the plugins that a form can enable, so it is filtered out. The history
  // is loaded too, but has no buttons.
  expect(titles()).toEqual(["Bullet List", "Numbered List"]);
  expect(control.input).toHaveAccessibleName("Report");
  // The image has no alternative text, which is the one finding expected here.
  expect((await findSeriousViolations(root)).map(({ id }) => id)).toEqual(["image-alt"]);

  root.dataset.theme = "YELQDark";
  expect(getComputedStyle(inside(control, ".editor-toolbar")).display).toBe("flex");
  const first = control.input;
  root.dataset.locale = "en-GB";
  // The locale is part of the editor's settings, so the old editor is dropped at once. `input` is
  // undefined until the new one is ready, hence the first half of the condition.
  await expect.poll(() => control.input && control.input !== first).toBe(true);
  expect(control.input?.innerHTML).toBe('<div>old <b>text</b><img src="x"></div>');
  // Gives a late change the time to arrive before the list is found empty.
  await settle();
  expect(sent("change")).toEqual([]);

  root.remove();
  expect(control.find(".html-editor")).toBeUndefined();
});

test("typing and hotkeys are stored although answers are late, and the emptied document is no value", async () => {
  const { control, stored, sent, delayAnswers } = await mount(undefined, ["alignment", "font"]);
  // With answers 30 ms late, typing runs ahead of the echoes, which must not disturb the text.
  delayAnswers(() => new Promise((resolve) => setTimeout(resolve, 30)));
  control.focus();
  // Two steps to the left with Shift select "lo", so only these letters become bold.
  await userEvent.keyboard("a hello{Shift>}{ArrowLeft}{ArrowLeft}{/Shift}{ControlOrMeta>}b{/ControlOrMeta}");
  await expect.poll(stored).toBe('<div>a hel<span class="format-bold">lo</span></div>');
  await userEvent.keyboard("{ControlOrMeta>}b{/ControlOrMeta}{End}{Enter}next");
  await expect.poll(stored).toBe("<div>a hello</div><div>next</div>");
  await userEvent.keyboard("{ControlOrMeta>}a{/ControlOrMeta}{Backspace}");
  // An emptied document is reported as "", not as an empty div, so the required property counts as
  // missing.
  await expect.poll(() => sent("change").at(-1)?.value).toBe("");
  await expect.poll(() => shownError(control)).toContain("Report");
});

test("keys undo typing, lines and formatting in steps, but not the value that was there first", async () => {
  const { control, stored } = await mount("<div>a</div>", ["alignment", "font"]);
  // A pause between two letters would begin another step.
  const clock = vi.spyOn(Date, "now").mockReturnValue(Date.now());
  // Runs also when an expectation fails, so that the stopped clock doesn't reach later tests.
  onTestFinished(() => clock.mockRestore());
  control.focus();
  await userEvent.keyboard(
    "{End}bc{Enter}de{Shift>}{ArrowLeft}{ArrowLeft}{/Shift}{ControlOrMeta>}b{/ControlOrMeta}",
  );
  const edited = '<div>abc</div><div><span class="format-bold">de</span></div>';
  await expect.poll(stored).toBe(edited);
  // The first undo takes back the bold, the second the letters "de", the third the new line.
  for (const earlier of ["<div>abc</div><div>de</div>", "<div>abc</div><div><br></div>", "<div>abc</div>"]) {
    await userEvent.keyboard("{ControlOrMeta>}z{/ControlOrMeta}");
    await expect.poll(stored).toBe(earlier);
  }
  // One step, "bc", is left for three key presses. The other two must do nothing, since the first
  // value was shown, not typed.
  await userEvent.keyboard("{ControlOrMeta>}zzz{/ControlOrMeta}");
  await expect.poll(stored).toBe("<div>a</div>");
  // Two redos by Ctrl+Y and two by Ctrl+Shift+Z bring back all four steps: "bc", the line, "de"
  // and the bold.
  await userEvent.keyboard("{ControlOrMeta>}yy{Shift>}ZZ{/Shift}{/ControlOrMeta}");
  await expect.poll(stored).toBe(edited);
});

test("text is made bold by its key also where no plugin does that", async () => {
  const { control, stored } = await mount("<div>a</div>", ["alignment"]);
  control.focus();
  await userEvent.keyboard("{ControlOrMeta>}ab{/ControlOrMeta}");
  await expect.poll(stored).toBe('<div><span class="format-bold">a</span></div>');
});

// Two controls share the property. The text box needs an id of its own, because `field` would give
// both the path "report".
test("a value from elsewhere shows, and isn't sent back", async () => {
  const { root, control, sent } = await mount(
    "one",
    [],
    [field("text-box", "report", "Source", { id: "source" })],
  );
  await userEvent.fill(inside(root.getComponentModel("source") ?? control, "input"), "<p>two</p>");
  await userEvent.tab();
  await expect.poll(() => control.input?.innerHTML).toBe("<p>two</p>");
  // The one change is the text box's. Showing it in the editor must not count as an edit.
  expect(sent("change")).toHaveLength(1);
});

test("a plain text keeps its lines, also once it is edited", async () => {
  const { control, sent, stored } = await mount("Dear <name>,\n\nA & B\r\nask <a@b.example>", []);
  // Both kinds of line break end a line, an empty line becomes a div with a `<br>`, and angle
  // brackets are escaped, not read as tags. The last div is left open so that the typed "x" can be
  // added below.
  const lines =
    "<div>Dear &lt;name&gt;,</div><div><br></div><div>A &amp; B</div><div>ask &lt;a@b.example&gt;";
  await expect.poll(() => control.input?.innerHTML).toBe(`${lines}</div>`);
  expect(sent("change")).toEqual([]);
  control.focus();
  await userEvent.keyboard("{ControlOrMeta>}a{/ControlOrMeta}{ArrowRight}x");
  await expect.poll(stored).toBe(`${lines}x</div>`);
});

test("typing goes on in its line when a value from elsewhere comes", async () => {
  const { control, stored } = await mount("<div>a</div><div>c</div>", []);
  control.focus();
  await userEvent.keyboard("{ArrowRight}");
  // Doesn't pass through the editor's own report of edits, so the editor has to take the value in
  // as a foreign one.
  await control.commit("<div>a</div><div>cd</div>");
  await expect.poll(() => control.input?.innerHTML).toBe("<div>a</div><div>cd</div>");
  // Lands after "a" only if the caret has outlived the replaced document.
  await userEvent.keyboard("b");
  await expect.poll(stored).toBe("<div>ab</div><div>cd</div>");
});

test.each(["readOnly", "disabled"])("%s allows no change until it is taken back", async (state) => {
  const { root, control, sent, stored } = await mount("<div>a</div>", ["typography", "lists"]);
  const edit = async () => {
    control.focus();
    // The keys cover a new line, a letter and the hotkey for a bullet list, which take different
    // ways into the document.
    await userEvent.keyboard("{Enter}b{ControlOrMeta>}{Shift>}B{/Shift}{/ControlOrMeta}");
  };
  root.dataset[state] = "true";
  await edit();
  expect([sent("change"), control.input?.innerHTML]).toEqual([[], "<div>a</div>"]);
  expect(inside(control, ".editor-toolbar")).not.toBeVisible();
  root.dataset[state] = "false";
  await edit();
  // The caret stood before "a", so the typed "b" comes first in the new line that becomes a list
  // item.
  await expect.poll(stored).toContain(">ba</li>");
});

test("stored text blocks can be typed in, and merged cells line up", async () => {
  // The outer element is locked in the stored HTML itself. The editor has to unlock the inner one
  // for typing.
  const block = (text: string) =>
    `<div class="editor-block text-block" contenteditable="false" data-block-type="text"><div class="block-content">${text}</div></div>`;
  const row = (cells: string) => `<div class="table-row">${cells}</div>`;
  const table = `<div class="html-editor-table">${row('<div class="table-cell" data-colspan="2">ab</div>')}${row('<div class="table-cell">a</div><div class="table-cell">b</div>')}</div>`;
  const { root, control, stored } = await mount(`${block("a")}${table}`, []);
  await userEvent.click(inside(control, ".block-content"));
  await userEvent.keyboard("{End}b");
  // The expected inner div has no `contenteditable`, so the unlocking must not get into the stored
  // value.
  await expect.poll(stored).toContain(block("ab"));
  // The click has taken the pointer off the merged cell, which grows under it.
  const widthOf = (index: number) =>
    control.shadowRoot.querySelectorAll(".table-cell")[index]?.getBoundingClientRect().width ?? 0;
  // The merged cell is one pixel narrower than the two below it together, such as 199 against 100
  // and 100. Table styles load later than the content, hence the poll.
  await expect.poll(() => Math.round(widthOf(0) - widthOf(1) - widthOf(2))).toBe(-1);
  // The inner element goes back to inheriting, and so is locked by the block around it.
  root.dataset.readOnly = "true";
  await expect.poll(() => inside(control, ".block-content").isContentEditable).toBe(false);
});

test("a table without text is a value", async () => {
  const tableOf = (text: string) =>
    `<div class="html-editor-table"><div class="table-row"><div class="table-cell">${text}</div></div></div>`;
  const { control, stored } = await mount(tableOf("a"), []);
  await userEvent.click(inside(control, ".table-cell"));
  await userEvent.keyboard("{End}{Backspace}");
  // The cell holds no text any more, yet the table must not be stored as "".
  await expect.poll(stored).toBe(tableOf("<br>"));
});

test("a popup lies in the middle of the window, also in a small form that has scrolled", async () => {
  const { root, control, stored } = await mount("<div>a</div>", ["link"]);
  root.style.height = "60px";
  control.focus();
  // The second hotkey opens the link popup, which must take the focus, as "#part" is typed into
  // it.
  await userEvent.keyboard("{ControlOrMeta>}a{Alt>}z{/Alt}{/ControlOrMeta}#part");
  const { top, height } = inside(control, ".popup").getBoundingClientRect();
  // Zero digits allow a difference of less than half a pixel.
  expect(top + height / 2).toBeCloseTo(innerHeight / 2, 0);
  await userEvent.click(inside(control, ".popup-footer-button-primary"));
  await expect.poll(stored).toContain('href="#part"');
});

test("in a grid, a cell keeps the caret while it is typed in, and only its row changes", async () => {
  const columns = [
    column(100, "richtext-editor", "orders.code", "Code", { rtf: { enabledPlugins: ["font"] } }),
  ];
  const { cell, stored } = await mountGrid({ columns });
  const content = () =>
    cell("b", "code").querySelector("qz5mc-richtext-editor")?.shadowRoot?.querySelector(".html-editor");
  await expect.poll(content).toHaveTextContent("B");
  await userEvent.click(content() as Element);
  await userEvent.keyboard("{End} x{Enter}y");
  const codes = () => stored().map(({ code }) => String(code).replace(/\n */g, ""));
  // "A" and "C" are still plain text: showing a value in an editor must not rewrite it as HTML.
  await expect.poll(codes).toEqual(["A", "<div>B x</div><div>y</div>", "C"]);
});
