/*
 * Runs the undo plugin, its viewer and the saved ranges in a real browser, because carets,
 * composition and the browser's own undo command come from there. The tests edit a small document
 * by keys or by script, step back or restore, and compare the content. Where the caret matters,
 * one more character is typed after the step, and the place where it lands shows where the caret
 * was.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { cdp, server, userEvent } from "vitest/browser";
import {
  contentOf,
  createEditor,
  expectHarmless,
  findButton,
  hostileHtml,
  modes,
  openPopup,
  pressKeys,
  setCaretAfter,
} from "#richtext/testing";
import { HistoryPlugin } from "./history-plugin.ts";
import { restoreRange, saveRange } from "./saved-range.ts";

test.each(modes)("keys undo to the document that was there first, and redo, in mode %s", async (mode) => {
  const html = "<div>first</div><div>he<b>ll</b>o</div>";
  const editor = createEditor({ mode, html, plugins: [new HistoryPlugin()] });
  // Turns Ctrl or Command with Z and Y into the plugin's commands and keeps these keys from the
  // browser, so that its own undo isn't involved here.
  editor.on("keydown", (event) => {
    const command = { z: "undo", y: "redo" }[event.key];
    if (!(event.ctrlKey || event.metaKey) || !command) return;
    event.preventDefault();
    editor.triggerEvent(command);
  });
  setCaretAfter(editor, "h");
  await pressKeys("1{Enter}2");
  const edited = contentOf(editor);
  // Without a typing pause, "1", Enter and "2" are a step each. The last two of the five presses
  // find nothing left and must not go past the initial document to an empty one.
  await pressKeys("{ControlOrMeta>}zzzzz{/ControlOrMeta}");
  expect(contentOf(editor)).toBe(html);
  await pressKeys("{ControlOrMeta>}yyyy{/ControlOrMeta}");
  expect(contentOf(editor)).toBe(edited);

  // The caret is back where the first change was made.
  setCaretAfter(editor, "fi");
  // The "x" lands behind the "h" although the caret was last set in the first line. As a change
  // after undo, it also drops the states ahead, so the redo that follows does nothing.
  await pressKeys("{ControlOrMeta>}zzz{/ControlOrMeta}x{ControlOrMeta>}y{/ControlOrMeta}");
  expect(contentOf(editor)).toBe(html.replace("he", "hxe"));
});

test("the browser's own command undoes a line as a whole", async () => {
  const editor = createEditor({ html: "<div>a</div>", plugins: [new HistoryPlugin()] });
  setCaretAfter(editor, "a");
  // No handler takes the key here, so the browser answers it with a "historyUndo" input, which the
  // plugin cancels and replaces with its own step.
  await pressKeys("b{Enter}{ControlOrMeta>}z{/ControlOrMeta}");
  expect(contentOf(editor)).toBe("<div>ab</div>");
  await pressKeys("{ControlOrMeta>}z{/ControlOrMeta}");
  expect(contentOf(editor)).toBe("<div>a</div>");
});

test("undo builds only the lines that differ, and none for a field beside that has nothing left to undo", async () => {
  const editor = createEditor({
    html: "<div>a</div><div>b</div><div>c</div>",
    plugins: [new HistoryPlugin()],
  });
  const field = document.body.appendChild(document.createElement("input"));
  onTestFinished(() => field.remove());
  // The outer lines are remembered as elements. Equal content wouldn't show whether undo had
  // rebuilt them, but identity does.
  const [first, , last] = editor.getContainer().children;
  setCaretAfter(editor, "b");
  await pressKeys("1{Enter}2");
  const edited = contentOf(editor);
  field.focus();
  // The empty field has no changes of its own, so the browser's command could reach the document.
  // The plugin acts on it only while the focus is within the content area.
  await pressKeys("{ControlOrMeta>}zz{/ControlOrMeta}");
  expect(contentOf(editor)).toBe(edited);
  editor.ensureEditorFocus();
  await pressKeys("{ControlOrMeta>}zzz{/ControlOrMeta}");
  expect(contentOf(editor)).toBe("<div>a</div><div>b</div><div>c</div>");
  const { firstElementChild, lastElementChild } = editor.getContainer();
  expect(firstElementChild === first && lastElementChild === last).toBe(true);
});

test("a pressed key doesn't read the document, yet overlapping keys are a step each", async () => {
  const history = new HistoryPlugin();
  const editor = createEditor({ html: "<div>a</div>", plugins: [history] });
  setCaretAfter(editor, "a");
  await pressKeys("{End}");
  // Spied on only now, so that the reading done for the End key doesn't count.
  const getHtml = vi.spyOn(editor, "getHtml");
  await pressKeys("{b>}");
  expect(getHtml).not.toHaveBeenCalled();
  // Pressing "c" while "b" is still down records "ab", and releasing "b" records "abc". One undo
  // therefore takes back only the "c".
  await pressKeys("{c>}{/b}{/c}");
  await history.undo();
  expect(contentOf(editor)).toBe("<div>ab</div>");
});

const picture = '<div contenteditable="false"><img alt="b" width="9" height="9"></div>';

// The composition is sent over the Chrome DevTools Protocol, so Firefox is left out. Each row
// holds the document, the keys pressed before composing, and the content expected afterwards.
test.skipIf(server.browser === "firefox").each([
  [`<div>${picture}a</div>`, "{Home}", `<div>${picture}<div>你a</div></div>`],
  ["<div>a</div>", "{End}", "<div>a你</div>"],
  ["<div>a</div>", "{ControlOrMeta>}b{/ControlOrMeta}", '<div>a<span class="format-bold">你</span></div>'],
  ["<div>b<b>a</b></div>", "{Shift>}{ArrowLeft}{/Shift}", "<div>b<b>你</b></div>"],
  ["<div><b>a</b></div>", "{Enter}", "<div><b>a</b></div><div><b>你</b></div>"],
])(
  "in %s, a word composed after %s looks like typed text, and is undone as a whole",
  async (html, keys, composed) => {
    const editor = createEditor({ html, plugins: [new HistoryPlugin()] });
    const session = cdp() as { send(method: string, parameters: object): Promise<unknown> };
    setCaretAfter(editor, "a");
    await pressKeys(keys);
    // Read after the keys, so that undo has to take back the composed word alone and not, for
    // instance, the Enter of the last row.
    const before = contentOf(editor);
    for (const text of ["n", "ni"]) {
      await session.send("Input.dispatchKeyEvent", { type: "rawKeyDown", key: "Process" });
      await session.send("Input.imeSetComposition", { text, selectionStart: 2, selectionEnd: 2 });
      await session.send("Input.dispatchKeyEvent", { type: "keyUp", key: "n" });
    }
    // Commits the word in place of the "ni" composed so far. The end of the composition then
    // records it as one step.
    await session.send("Input.insertText", { text: "你" });
    expect(contentOf(editor)).toBe(composed);
    editor.triggerEvent("undo");
    expect(contentOf(editor)).toBe(before);
  },
);

test("undo brings the caret back that was set just before the key", async () => {
  const editor = createEditor({ html: "<div>a</div><div>b</div>", plugins: [new HistoryPlugin()] });
  const container = editor.getContainer();
  setCaretAfter(editor, "a");
  // Lets the selection event of the first caret arrive, so that the plugin knows a position that
  // is about to be outdated.
  await new Promise(requestAnimationFrame);
  // The selection's event comes only after these.
  setCaretAfter(editor, "b");
  // A dispatched event types nothing, so the text is appended by hand. The plugin has to read the
  // caret at this keydown, or undo would bring back the one behind "a".
  container.dispatchEvent(new KeyboardEvent("keydown", { key: "x" }));
  container.lastElementChild?.append("x");
  // Mutation observers run as microtasks, so they get their turn while the key still counts as
  // down.
  await Promise.resolve();
  container.dispatchEvent(new KeyboardEvent("keyup", { key: "x" }));
  editor.triggerEvent("undo");
  await pressKeys("y");
  expect(contentOf(editor)).toBe("<div>a</div><div>by</div>");
});

test("the viewer shows a version's changes, and restores it without moving the undo position", async () => {
  const history = new HistoryPlugin();
  const editor = createEditor({ html: "<div>a</div>", plugins: [history] });
  setCaretAfter(editor, "a");
  await pressKeys("bcd");
  editor.triggerEvent("history");
  // The states are "a", "ab", "abc" and "abcd", so index 1 is "ab", compared with "a". The diff
  // marks whole words: "a" as removed and "ab" as added.
  const item = openPopup(editor)?.querySelector('[data-index="1"]') as HTMLElement;
  await userEvent.click(item);
  const marks = openPopup(editor)?.querySelectorAll(".diff-remove, .diff-add") ?? [];
  expect([...marks].map((mark) => mark.textContent)).toEqual(["a", "ab"]);
  await userEvent.click(item.querySelector(".restore-button") as HTMLElement);
  expect(contentOf(editor)).toBe("<div>ab</div>");
  // Reports a change where there is none. If the restored "ab" were added as a state, undo would
  // lead to "abcd" instead of "abc".
  editor.handleContentChange();
  await userEvent.click(findButton(editor, "Undo"));
  expect(contentOf(editor)).toBe("<div>abc</div>");

  editor.remove(history);
  await history.undo();
  expect(contentOf(editor)).toBe("<div>abc</div>");
});

test("a hostile state runs neither in the diff nor when it is restored", async () => {
  const history = new HistoryPlugin();
  const editor = createEditor({ plugins: [history] });
  // Put on the stack directly, so the markup reaches the viewer without having passed through the
  // editor first.
  history.historyManager.addState(hostileHtml);
  history.showHistory();
  await expectHarmless(openPopup(editor)?.querySelector(".diff-content"));
  findButton(editor, "Restore").click();
  await expectHarmless(editor.getContainer());
});

test("words that were removed between items show as an item", () => {
  const history = new HistoryPlugin();
  const editor = createEditor({ html: "<ol><li>a</li></ol><div>b</div><div>c</div>", plugins: [history] });
  editor.replaceContent("<ul><li>d</li><li>e</li><li>f</li></ul>");
  history.showHistory();
  const items = openPopup(editor)?.querySelectorAll(".diff-content ul > *") ?? [];
  // Each string is a tag name followed by the text, so "liad" is an item with the removed "a" and
  // the added "d". The removed "b" came from a plain line and gets an item of its own.
  expect([...items].map(({ localName, textContent }) => localName + textContent)).toEqual([
    "liad",
    "lie",
    "lib",
    "lif",
  ]);
});

test("undoing a document that was set whole brings the caret back", async () => {
  const history = new HistoryPlugin();
  const editor = createEditor({ html: "<div>ab</div>", plugins: [history] });
  setCaretAfter(editor, "a");
  await pressKeys("1");
  editor.replaceContent("<p>new</p>");
  // Lets the replacement be reported by itself, before undo records what is still pending.
  await Promise.resolve();
  await history.undo();
  await pressKeys("2");
  expect(contentOf(editor)).toBe("<div>a12b</div>");
});

test("undo brings the caret back into the text behind a nested list", async () => {
  const history = new HistoryPlugin();
  const html = "<ul><li>a<ul><li>b</li></ul>c</li></ul>";
  const editor = createEditor({ html, plugins: [history] });
  setCaretAfter(editor, "c");
  // In front of "c" the saved offset is 2, one each for "a" and "b". On the way back, the "b" uses
  // up the rest, but as it lies in a nested block the search goes on to the start of "c".
  await pressKeys("{Home}1");
  await history.undo();
  await pressKeys("2");
  expect(contentOf(editor)).toBe(html.replace("c", "2c"));
});

test("a caret that a browser has put into a link's text is restored behind the link", () => {
  const html = '<div><a href="#x" contenteditable="false">ab</a></div>';
  const editor = createEditor({ html });
  const container = editor.getContainer();
  setCaretAfter(editor, "ab");
  // The link counts as a single atom, so the offset of 2 within its text is saved as 1, which is
  // the place behind it.
  const saved = saveRange(container, editor.getRange() as Range);
  editor.getSelector().select(restoreRange(container, saved));
  editor.insertTextAtCursor("2");
  expect(contentOf(editor)).toBe(html.replace("</div>", "2</div>"));
});
