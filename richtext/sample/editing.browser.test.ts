/*
 * Checks typing, deleting, formatting, the clipboard and dragging against what a plain text editor
 * would do. Documents are written as sketches, short strings that stand for lines, cells and
 * pictures along with the caret or selection. The first half runs each operation twice, on the
 * real editor and on a model that maps one sketch to the next, and compares the results under
 * several sets of plugins and kinds of markup. The second half has single cases with exact HTML,
 * most of them about cutting, copying and pasting. Clipboard and drag events are made by hand, so
 * a test has to supply the plain text that a browser would have added.
 */
import { describe, expect, test } from "vitest";
import { server } from "vitest/browser";
import type { EditorMode, HtmlEditor } from "#richtext/core";
import { deleteRange } from "#richtext/editing";
import { textNodesOf } from "#richtext/html";
import {
  backspace,
  contentOf,
  createEditor,
  enter,
  type FrameMarkup,
  forwardDelete,
  htmlOf,
  insertBlock,
  parseSketch,
  pressKeys,
  readSketch,
  reopen,
  replaceAll,
  type Sketch,
  select,
  selectText,
  sendClipboardEvent,
  setCaretAfter,
  type,
  writeSketch,
} from "#richtext/testing";
import { loadPlugins, type PluginName, pluginNames } from "../define.ts";

/**
 * Just the first break is turned into a newline, so a sketch for this markup can have one break in
 * its code at most.
 */
const code = (text: string) =>
  `<div class="code-block"><div class="code-header"><span class="code-language">js</span></div><pre><code>${text.replace("<br>", "\n")}</code></pre></div>`;

/**
 * Plain elements, as they come from other programs, in place of the editor's own tables and
 * blocks.
 */
const foreignFrames: FrameMarkup = {
  table: (cells) =>
    `<table><tbody><tr>${cells.map((cell) => `<td>${cell}</td>`).join("")}</tr></tbody></table>`,
  box: (text) => `<pre>${text.replace("<br>", "\n")}</pre>`,
};
/**
 * Needs tables of two cells: of `{[cd][ef]}`, the first becomes the caption and the second the one
 * real cell. The caret thus has to cross between a caption and a cell as it does between two
 * cells.
 */
const captionAndCode: FrameMarkup = {
  table: ([caption, cell]) =>
    `<table><caption>${caption}</caption><tbody><tr><td>${cell}</td></tr></tbody></table>`,
  box: code,
};

/**
 * The conditions under which the same cases run again.
 */
interface Setting {
  plugins: PluginName[];
  /**
   * Left out, the editor picks its own way to embed its content.
   */
  mode?: EditorMode;
  /** Unlike what the editor makes. */
  frames?: FrameMarkup;
}

const allPlugins = pluginNames.filter((name) => name !== "toolbar");
/**
 * The keys end up in the names of the tests.
 */
const settings: Record<string, Setting> = {
  "no plugins": { plugins: [] },
  "the plugins of forms, in a shadow root": {
    plugins: ["history", "alignment", "typography", "font", "color", "lists", "link"],
    mode: "shadowRoot",
  },
  "all plugins, in a frame": { plugins: allPlugins, mode: "iframe" },
  "foreign tables and text": { plugins: ["history"], frames: foreignFrames },
  "captions and code": { plugins: allPlugins, frames: captionAndCode },
};

/** Documents with a caret or a selection. */
const readPlaces = (text: string) =>
  text
    .trim()
    .split(/\s+/)
    .map((place) => place.replaceAll("_", " "));
/**
 * `|` is the caret and `‹›` encloses a selection. `¶` parts lines, `↵` is a break within one, and
 * `#` or `•` in front says what the line looks like. `◆` is a picture, `▬` a rule, and
 * `{[cd][ef]}` a frame with its cells. Places are split at whitespace, so a blank in a text has to
 * be written as `_`.
 */
const places = readPlaces(`
  | a|b |ab ab| a‹b›c ‹abc› ab|¶cd ab¶|cd ab¶|¶cd ‹ab¶›cd a‹b¶c›d a‹b¶cd¶e›f
  #ab|¶cd #a|b¶cd #|ab¶cd #‹ab¶›cd ab¶#|cd ¶#|ab |¶#ab
  •a|b¶•cd •ab¶•|cd •ab¶•|¶•cd •|ab¶•cd ab¶•|cd a‹b¶•cd¶•e›f
  a|◆b a◆|b ◆| a‹◆›b ab¶▬¶|cd ab|¶▬¶cd
  ab|¶{[cd][ef]}¶gh ab¶{[cd][ef]}¶|gh ab¶{[cd][ef]}¶| |¶{[cd][ef]}¶gh
  ab¶{[|cd][ef]}¶gh ab¶{[cd|][ef]}¶gh ab¶{[|][ef]}¶gh
  ab¶{[‹][ef]}¶g›h ab¶{[c‹d][e›f]}¶gh a‹b¶{[c›d][ef]}¶gh ab¶{[cd][e‹f]}¶g›h a‹b¶{[cd][ef]}¶g›h ab¶‹{[cd][ef]}›¶gh
  ab|¶{[cd]}¶gh ab¶{[cd]}¶|gh |¶{[cd]}¶gh a‹b¶{[c›d]}¶gh a‹b¶{[cd]}¶g›h
  a_‹b›_c a_|b a|_b a↵|b a|↵b a↵‹b› a‹b↵›c a‹↵›b`);
/** Only the block plugin makes a text block editable. */
const placesInBoxes = readPlaces("ab¶{[c|d]}¶gh ab¶{[|cd]}¶gh ab¶{[cd|]}¶gh ab¶{[c‹d]}¶g›h");

/**
 * An action on the real editor together with its counterpart on a sketch. The parts are applied in
 * the order select all, keys, run, and an operation uses those it needs.
 */
interface Operation {
  /**
   * Such operations replace the whole document, so the random edits leave them out.
   */
  selectAll?: boolean;
  keys?: string;
  /**
   * For actions without a key; what it returns is awaited.
   */
  run?(editor: HtmlEditor): unknown;
  /**
   * Gives the text and the selection that are expected afterwards, and must work for any place, as
   * the random edits use it too.
   */
  model(before: Sketch): Sketch;
}

/**
 * Both tests in the settings below draw on this table, so an operation that is added here is also
 * mixed into the random edits.
 */
const operations: Record<string, Operation> = {
  typing: { keys: "x", model: (before) => type(before, "x") },
  Enter: { keys: "{Enter}", model: enter },
  "Shift+Enter": { keys: "{Shift>}{Enter}{/Shift}", model: (before) => type(before, "↵") },
  Backspace: { keys: "{Backspace}", model: backspace },
  Delete: { keys: "{Delete}", model: forwardDelete },
  "typing over all": {
    selectAll: true,
    keys: "x",
    model: (before) => replaceAll(before, "x"),
  },
  "deleting all": { selectAll: true, keys: "{Delete}", model: (before) => replaceAll(before, "") },
  "inserting a picture": {
    // The picture has an alternative text, but a sketch shows it as a single `◆`, just as if that
    // character had been typed.
    run: (editor) => editor.insertContent(Object.assign(document.createElement("img"), { alt: "i" })),
    model: (before) => type(before, "◆"),
  },
  paste: { run: (editor) => paste(editor, "p q"), model: (before) => type(before, "p q") },
  "Ctrl+B": { keys: "{ControlOrMeta>}b{/ControlOrMeta}", model: format },
  centering: {
    run: (editor) => editor.getTextFormatter().toggleStyle("alignCenter"),
    // Alignment changes neither the text nor the selection, so the sketch stays as it is.
    model: (before) => before,
  },
};

/** In text that can't hold a block, it goes elsewhere. */
const blockOperations: typeof operations = {
  "inserting a rule": {
    // Kept apart from the other operations because the markup of some settings has no room for a
    // rule in its cells.
    run: (editor) => editor.insertContent(document.createElement("hr")),
    model: insertBlock,
  },
};

/** A format leaves all text, and selects what has got it. */
function format(before: Sketch): Sketch {
  const { text, from, to } = before;
  // Takes the stretch from the first to the last letter or blank in the selection, or a single
  // one. In `ab¶‹{[cd][ef]}›¶gh` the selected text starts at 3 and its match "cd][ef" at 2 within
  // that, so the new selection runs from 5 to 11 and leaves out the outer brackets.
  const formatted = /[a-z ].*[a-z ]|[a-z ]/.exec(text.slice(from, to));
  // With a bare caret, or just a picture or a break selected, there is nothing to format and the
  // selection stays.
  if (!formatted) return before;
  return { text, from: from + formatted.index, to: from + formatted.index + formatted[0].length };
}

/** `SEED=0` tries every case, which takes minutes; any other seed a part of them. */
const seed = Number(import.meta.env.SEED);
/**
 * Spreads the choice over the list instead of taking neighbours. Of 100 items with seed 1 and size
 * 8, index 4 is taken, since (4 * 7919 + 31) % 100 is 7. As 7919 is a prime, the remainders don't
 * repeat unless the length is a multiple of it, so a list of at least `size` items yields exactly
 * that many.
 */
const part = <Item>(items: Item[], size: number) =>
  items.filter((_, index) => seed === 0 || (index * 7919 + seed * 31) % items.length < size);

/**
 * Offers plain text alone, like a program that knows no HTML.
 */
function paste(editor: HtmlEditor, text: string): void {
  const clipboardData = new DataTransfer();
  clipboardData.setData("text/plain", text);
  sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
}

async function show(editor: HtmlEditor, sketch: Sketch, frames?: FrameMarkup): Promise<void> {
  editor.replaceContent(htmlOf(sketch.text, frames));
  // Lets the plugins take in the new document first. Otherwise the history could count it and the
  // operation as one step.
  await new Promise((resolve) => setTimeout(resolve));
  select(editor, sketch);
}

/** What is wrong after an operation that should have led to `expected`. */
async function findFaults(
  editor: HtmlEditor,
  { before, html, expected }: Record<"before" | "html" | "expected", string>,
): Promise<string[]> {
  // Faults are collected instead of thrown, so one run reports on all the places it has tried.
  const faults: string[] = [];
  const check = (name: string, found: string, wanted: string) => {
    if (found !== wanted)
      faults.push(`${before} ${name} ${found} instead of ${wanted}: ${contentOf(editor)}`);
  };
  check("became", writeSketch(readSketch(editor)), expected);
  // If the HTML is the same, there is no step to take back, and an undo would reach into an
  // earlier one. Without the history plugin, nothing handles the event.
  if (editor.getHtml() !== html && editor.hasHandlers("undo")) {
    editor.triggerEvent("undo");
    await new Promise((resolve) => setTimeout(resolve));
    // The sketch includes the selection, so undo has to restore that as well as the text.
    check("was undone to", writeSketch(readSketch(editor)), before);
    editor.triggerEvent("redo");
    await new Promise((resolve) => setTimeout(resolve));
    check("was redone to", writeSketch(readSketch(editor)), expected);
  }
  // Equal documents fall together in the set, so a second entry means that storing and opening
  // changed something.
  const stored = new Set(await reopen(editor, 2));
  if (stored.size > 1) faults.push(`${before} is reopened as ${[...stored].join(" and ")}`);
  return faults;
}

/** What a random document is made of. */
const pieces = ["ab", "c d", "", "#ef", "•gh", "•ij", "a◆b", "▬", "{[kl][mn]}", "{[][op]}"];

describe.each(Object.entries(settings))("with %s", (_, { plugins, mode, frames }) => {
  // A frame has to be ready before plugins are loaded into its document, hence the order.
  const open = async () => {
    const editor = createEditor({ mode });
    await editor.waitForIframeReady();
    await loadPlugins(editor, plugins);
    return editor;
  };
  // Markup of its own matters just where a place has a frame, so these settings skip the rest.
  // They add the places within boxes, which can be edited here without the block plugin.
  const ownPlaces = frames ? [...places, ...placesInBoxes].filter((place) => place.includes("{")) : places;

  test.each(Object.entries({ ...operations, ...(frames ? {} : blockOperations) }))(
    "%s edits like a plain text editor",
    { timeout: 120_000 },
    async (_name, operation) => {
      const editor = await open();
      const faults: string[] = [];
      for (const place of part(ownPlaces, 8)) {
        await show(editor, parseSketch(place), frames);
        if (operation.selectAll) await pressKeys("{ControlOrMeta>}a{/ControlOrMeta}");
        // What a browser selects with this key is not part of the place, so it is read from the
        // editor. In the other cases the sketch itself is the truth, which also shows whether it
        // was displayed correctly.
        const before = operation.selectAll ? readSketch(editor) : parseSketch(place);
        // Taken just before the operation, so that `findFaults` can tell whether it has changed
        // anything.
        const html = editor.getHtml();
        if (operation.keys) await pressKeys(operation.keys);
        await operation.run?.(editor);
        const expected = writeSketch(operation.model(before));
        faults.push(...(await findFaults(editor, { before: writeSketch(before), html, expected })));
      }
      // Comparing with an empty list prints the faults when there are some.
      expect(faults).toEqual([]);
    },
  );

  test("and so do random edits one after the other", { timeout: 120_000 }, async () => {
    const editor = await open();
    // The state must not be 0, as multiplying would leave it there; with 1 added, seed 0 works
    // too.
    let state = seed + 1;
    // A generator with a fixed start, so a failing run can be repeated with its seed. The product
    // stays far below the limit for exact integers. With seed 1, the first state is 2 * 48271 =
    // 96542, and `random(4)` gives 2.
    const random = (count: number) => {
      state = (state * 48271) % 2147483647;
      return state % count;
    };
    for (let round = 0; round < (seed === 0 ? 40 : 4); round++) {
      // Two to five pieces become lines of the document; the empty string among them gives an
      // empty line.
      const text = Array.from({ length: 2 + random(4) }, () => pieces[random(pieces.length)]).join("¶");
      await show(editor, { text, from: 0, to: 0 }, frames);
      const steps: string[] = [];
      for (let step = 0; step < 8; step++) {
        // Read back from the editor at each step, so the edits build on each other's results and
        // not on a fresh document.
        const { text: present } = readSketch(editor);
        // The positions include the one behind the last character, hence one more than the length.
        const stops = Array.from({ length: present.length + 1 }, (_, index) => index).filter((index) =>
          isCaretPlace(present, index),
        );
        // The comparison by number is needed because sorting without it would put 10 before 9, and
        // `from` must not lie behind `to`.
        const [from = 0, to = 0] = [stops[random(stops.length)], stops[random(stops.length)]]
          .map(Number)
          .toSorted((a, b) => a - b);
        // About half of the steps get a bare caret at the first of the two positions, the others
        // the whole selection.
        const before = { text: present, from, to: random(2) ? to : from };
        // Selecting all would wipe the document and leave little for the steps after it.
        const names = Object.keys(operations).filter((key) => !operations[key]?.selectAll);
        const name = names[random(names.length)] as string;
        // Centered text is a line of its own in its cell, which Enter cuts in two instead of breaking it.
        if (name === "centering" && isInCell(before)) continue;
        const operation = operations[name] as Operation;
        select(editor, before);
        if (operation.keys) await pressKeys(operation.keys);
        await operation.run?.(editor);
        const expected = writeSketch(operation.model(before));
        // Noted before the check, so that its message tells the whole way to the failure, the last
        // step included.
        steps.push(`${name} in ${writeSketch(before)}`);
        expect(writeSketch(readSketch(editor)), `${steps.join(", ")}: ${contentOf(editor)}`).toBe(expected);
      }
      // Reopening is checked once the edits are done, as it would otherwise stand between them.
      expect(new Set(await reopen(editor, 2)).size, steps.join()).toBe(1);
    }
  });
});

/**
 * The keys are names in the tests, and the text block is used again further down.
 */
const copiedPieces = {
  "a link and a format": '<div>a<a href="#x" contenteditable="false">b</a><b>c</b></div>',
  "a list": "<ul><li>a</li><li>b</li></ul>",
  "a chart":
    '<div class="chart-wrapper"><div class="chart-container" contenteditable="false"><img alt="a"></div><br></div>',
  "a text block":
    '<div class="editor-block" contenteditable="false"><div class="block-content">a</div></div>',
  "a table and a picture": '<table><tbody><tr><td>a</td></tr></tbody></table><div><img alt="b"></div>',
};

test.each(Object.entries(copiedPieces))("%s can be cut and pasted", async (_, html) => {
  // The line behind the piece makes sure that the selection doesn't end in something that can't
  // hold a caret.
  const editor = createEditor({ html: `${html}<div>x</div>` });
  const container = editor.getContainer();
  const clipboardData = new DataTransfer();
  container.focus();
  await pressKeys("{ControlOrMeta>}a{/ControlOrMeta}");
  // An event made by hand gets no text from the browser, so the text of the selection is filled in
  // here. The same object then carries the data from the cut to the paste.
  clipboardData.setData("text/plain", String(editor.getSelector().getLiveSelection()));
  sendClipboardEvent(container, "cut", clipboardData);
  await pressKeys("{Delete}");
  // Deleting once more in the emptied document must still leave a line for the caret.
  expect(contentOf(editor)).toBe("<div><br></div>");
  sendClipboardEvent(container, "paste", clipboardData);
  expect(contentOf(editor)).toBe(`${html}<div>x</div>`);
});

// The first column shows the caret and the copied selection in one document. In the first case "a"
// joins the "x" before the caret, "b" joins the "y" behind it, and the caret ends up after the
// "b".
test.each([
  ["x|y¶‹a¶b›", "xa¶b|y¶a¶b"],
  ["|x¶‹a¶›b", "a¶|x¶a¶b"],
  ["•x|y¶•‹a¶•b›", "•xa¶•b|y¶•a¶•b"],
  ["•x¶•|¶•‹a¶›•b", "•x¶•a|¶•a¶•b"],
  ["x|y¶‹a¶›{[][b]}", "xa¶|y¶a¶{[][b]}"],
  ["x|¶‹a◆b›", "xa◆b|¶a◆b"],
  ["x|y¶‹a ›b", "xa |y¶a b"],
  ["x y|z¶‹a¶›#b", "x ya¶|z¶a¶#b"],
  ["|x¶‹#a¶›b", "#a¶|x¶#a¶b"],
  ["•x¶•|y¶•‹a¶›b", "•x¶•a¶•|y¶•a¶b"],
  ["•x|y¶‹a¶b›", "•xa¶•b|y¶a¶b"],
  ["•|x¶‹a¶›#b", "•a¶•|x¶a¶#b"],
  ["•x|y¶‹a¶•b›", "•xa¶•b|y¶a¶•b"],
  ["{[x|y][]}¶z¶{[][‹a]}¶b›", "{[xa¶b|y][]}¶z¶{[][a]}¶b"],
  ["|x¶‹a¶{[›][b]}", "a¶|x¶a¶{[][b]}"],
  ["|x¶‹a¶{[›b]}", "a¶|x¶a¶{[b]}"],
  ["x|↵y¶‹a¶#b›", "xa¶#b|¶y¶a¶#b"],
])("copying in %s and pasting at the caret gives %s", (before, after) => {
  // Taking out one kind of mark each time gives two sketches of the same text, so their positions
  // fit the same document.
  const [place, source] = [before.replace(/[‹›]/g, ""), before.replace("|", "")].map(parseSketch) as [
    Sketch,
    Sketch,
  ];
  const editor = createEditor({ html: htmlOf(place.text) });
  const clipboardData = new DataTransfer();
  select(editor, source);
  const text = String(editor.getSelector().getLiveSelection());
  // Browsers write out the texts of pictures.
  clipboardData.setData("text/plain", before.includes("◆") ? "aib" : text);
  sendClipboardEvent(editor.getContainer(), "copy", clipboardData);
  // The selection moves to the caret's place after the copy, and the document hasn't changed in
  // between.
  select(editor, place);
  sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
  expect(writeSketch(readSketch(editor))).toBe(after);
});

test("lines that are copied with a part of a quotation are quoted once in another", () => {
  const quotation = "<blockquote><div>cd</div><div>ef</div></blockquote>";
  const editor = createEditor({ html: `<div>ab</div>${quotation}<p>x</p>${quotation.replace("cd", "gh")}` });
  const clipboardData = new DataTransfer();
  // This reaches from the line above into the second line of the quotation, so the copy holds one
  // loose line and two quoted ones.
  selectText(editor, "bcde");
  clipboardData.setData("text/plain", "b\ncd\ne");
  sendClipboardEvent(editor.getContainer(), "copy", clipboardData);
  setCaretAfter(editor, "g");
  sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
  // The "b" goes on behind "g", and "e" in front of "h". The lines sit directly in the quotation
  // that was there, not in a second one inside it.
  const pasted = "<blockquote><div>gb</div><div>cd</div><div>eh</div><div>ef</div></blockquote>";
  expect(contentOf(editor)).toBe(`<div>ab</div>${quotation}<p>x</p>${pasted}`);
});

/** @param text is what the browser puts on the clipboard for the selection. */
function cutAndPasteBack(editor: HtmlEditor, text: string): void {
  const clipboardData = new DataTransfer();
  clipboardData.setData("text/plain", text);
  sendClipboardEvent(editor.getContainer(), "copy", clipboardData);
  // The copy has to come first, as the selection is gone afterwards. Deleting leaves the caret
  // where the paste then puts the content back.
  editor.edit(deleteRange);
  sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
}

// Each document has borders that a paste could easily blur: nested lists, lists of another kind or
// start, quotations, rules, headings with an id, and a comment.
test.each([
  "<div>ab <b>cd e</b></div><div>f</div>",
  "<div><b>ab</b>cd</div>",
  "<blockquote><div>ab</div><div>cd</div></blockquote><div>ef</div>",
  "<blockquote><div>ab</div><ul><li>cd</li><li>ef</li></ul></blockquote><div>g</div>",
  "<ol><li>ab<ul><li>cd</li><li>ef</li></ul></li><li>g</li></ol><div>h</div>",
  "<ol><li>ab</li><li>cd<ul><li>ef</li><li>g</li></ul></li></ol><div>h</div>",
  "<ol><li>ab<br>cd</li><li>e</li></ol><ul><li>f</li></ul>",
  "<ol><li>ab</li><li>cd</li></ol><hr><div>ef</div>",
  '<h2 id="x">ab</h2><div>cd</div><h2 id="y">e</h2>',
  '<div>ab</div><ul><li>cd</li><li>ef</li></ul><ul class="list-disc"><li>g</li></ul>',
  '<div>ab</div><ol><li>cd</li><li>ef</li></ol><ol start="5"><li>g</li></ol>',
  "<blockquote><div>ab</div><div>c</div></blockquote><ol><li>de</li><li>f</li></ol>",
  "<ul><li>ab</li><li>c</li></ul><blockquote>de</blockquote><blockquote><div>f</div></blockquote>",
  '<div>a <span class="commented-text" data-comment-id="c">bc d</span><span class="comment-marker" contenteditable="false" data-comment-id="c"></span> e</div>',
])("%s is the same after any part of it was cut and pasted back", (html) => {
  const editor = createEditor({ html });
  // A function, since new content brings new text nodes; the indexes stay valid because the HTML
  // is the same each time.
  const texts = () => textNodesOf(editor.getContainer());
  const places = texts().flatMap(({ length }, index) =>
    Array.from({ length: length + 1 }, (_, offset) => ({ index, offset })),
  );
  // Pairs each place with those behind it. `<div><b>ab</b>cd</div>` has two texts with three
  // places each, so six places and 15 parts.
  const parts = places.flatMap((start, first) => places.slice(first + 1).map((end) => ({ start, end })));
  for (const { start, end } of parts) {
    // Starts from the original again, so a fault in one part doesn't carry over to the next.
    editor.replaceContent(html);
    const range = document.createRange();
    range.setStart(texts()[start.index] as Text, start.offset);
    range.setEnd(texts()[end.index] as Text, end.offset);
    editor.getSelector().select(range);
    // The end of one text and the start of the next can be the same spot in a line, which selects
    // nothing.
    const text = String(editor.getSelector().getLiveSelection());
    // All of the commented text is copied without its comment.
    if (text === "" || text === "bc d") continue;
    cutAndPasteBack(editor, text);
    // A blank at the edge of a cut may come back as a non-breaking one, which counts as the same
    // here.
    const pasted = contentOf(editor).replaceAll("&nbsp;", " ");
    expect(pasted, JSON.stringify(text)).toBe(html);
  }
});

test("links still lead to a heading after it was moved", () => {
  const editor = createEditor({ html: '<h2 id="x">ab</h2><div>cd</div><div>ef</div>' });
  // Stays without text of its own, so what is pasted can come just from what the editor put there
  // during the cut.
  const data = new DataTransfer();
  selectText(editor, "abcd");
  sendClipboardEvent(editor.getContainer(), "cut", data);
  selectText(editor, "ef");
  sendClipboardEvent(editor.getContainer(), "paste", data);
  expect(editor.getContainer().querySelector("#x")?.textContent).toBe("ab");
});

test("a picture at the end of bold text comes back with the list below it", () => {
  const editor = createEditor({ html: '<ul><li><b>a<img alt="i"></b><ul><li>bc</li></ul></li></ul>' });
  selectText(editor, "ab");
  const range = editor.getRange() as Range;
  // Moved behind the "a", so the selection holds the picture and the "b" of the list below.
  range.setStart(range.startContainer, 1);
  editor.getSelector().select(range);
  cutAndPasteBack(editor, "b");
  expect(editor.getContainer().querySelectorAll("img")).toHaveLength(1);
});

test("the marker of a comment stays with its text when a line begins behind that", async () => {
  const comment =
    '<span class="commented-text" data-comment-id="c"><b>ab</b></span><span class="comment-marker" contenteditable="false" data-comment-id="c"></span>';
  const editor = createEditor({ html: `<div>${comment}</div>` });
  setCaretAfter(editor, "ab");
  await pressKeys("{Enter}x");
  // The bold format goes on in the new line, but the comment doesn't, and its marker stays right
  // behind its text.
  expect(contentOf(editor)).toBe(`<div>${comment}</div><div><b>x</b></div>`);
});

test("a heading within a line goes on where its end was cut and pasted back", () => {
  const editor = createEditor({ html: "<div><h1>ab</h1></div><div>cd</div>" });
  selectText(editor, "bc");
  cutAndPasteBack(editor, "b\nc");
  // What was left of the second line is now a line of its own within the first one's element, and
  // "c" has not become part of the heading.
  expect(contentOf(editor)).toBe("<div><h1>ab</h1><div>cd</div></div>");
});

test("a line of a heading, up to the start of its next one, is the same after it was cut and pasted back", () => {
  const html = "<h2>ab<br>cd</h2>";
  const editor = createEditor({ html });
  selectText(editor, "ab");
  const range = editor.getRange() as Range;
  // The offset counts child nodes: behind the text and the break, which is the front of "cd". The
  // break is thus a part of the cut.
  range.setEnd(editor.getContainer().querySelector("h2") as Element, 2);
  editor.getSelector().select(range);
  cutAndPasteBack(editor, "ab\n");
  expect(contentOf(editor)).toBe(html);
});

test("a cell is the same after the break between its text and its list, and the text behind that, were cut and pasted back", () => {
  const html =
    '<div class="html-editor-table"><div class="table-row"><div class="table-cell"><b>ab</b><ul><li>cd</li></ul></div></div></div>';
  const editor = createEditor({ html });
  setCaretAfter(editor, "ab");
  const range = editor.getRange() as Range;
  // The caret is moved just to find the text node that holds "c"; the range that was fetched
  // before keeps its start behind "ab".
  setCaretAfter(editor, "c");
  range.setEnd(editor.getRange()?.endContainer as Node, 1);
  editor.getSelector().select(range);
  cutAndPasteBack(editor, "\nc");
  expect(contentOf(editor)).toBe(html);
});

test("a point that is cut up to the start of the next one moves as a whole", () => {
  const editor = createEditor({ html: "<ol><li>ab</li><li>cd</li><li>ef</li></ol>" });
  // The sketch of this list is `•ab¶•cd¶•ef`, so 5 is in front of "c" and 9 in front of "e". The
  // selection holds a whole point and the break behind it.
  select(editor, { from: 5, to: 9 });
  const clipboardData = new DataTransfer();
  clipboardData.setData("text/plain", "cd\n");
  sendClipboardEvent(editor.getContainer(), "cut", clipboardData);
  expect(contentOf(editor)).toBe("<ol><li>ab</li><li>ef</li></ol>");
  // Position 1 is in front of the "a", behind the mark of its point.
  select(editor, { from: 1, to: 1 });
  sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
  expect(contentOf(editor)).toBe("<ol><li>cd</li><li>ab</li><li>ef</li></ol>");
});

test("lines that were copied from behind an item, up to the start of a line, bring nothing of that item", () => {
  const editor = createEditor({ html: "<ul><li>a</li><li>b</li></ul><div>c</div>" });
  setCaretAfter(editor, "a");
  const range = editor.getRange() as Range;
  // Starts behind "a" and ends in front of "c", so from the first item it holds nothing but the
  // end of the line.
  range.setEnd(editor.getContainer().querySelector("div")?.firstChild as Node, 0);
  editor.getSelector().select(range);
  const clipboardData = new DataTransfer();
  clipboardData.setData("text/plain", "\nb\n");
  sendClipboardEvent(editor.getContainer(), "copy", clipboardData);
  // Collapsed to its end, the range is a caret in front of "c".
  range.collapse(false);
  editor.getSelector().select(range);
  sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
  expect(contentOf(editor)).toBe("<ul><li>a</li><li>b</li></ul><ul><li>b</li></ul><div>c</div>");
});

test("a line that was copied with a triple click brings nothing of the code block below it", () => {
  const editor = createEditor({ html: `<div>ab</div>${code("x")}<div>cd</div>` });
  const range = document.createRange();
  const clipboardData = new DataTransfer();
  selectText(editor, "ab");
  range.setStart(editor.getRange()?.startContainer as Node, 0);
  // A triple click can select up to the start of the next block, which is the label in the header
  // here, though the text on the clipboard is just the line.
  range.setEnd(editor.getContainer().querySelector(".code-language") as Element, 0);
  editor.getSelector().select(range);
  clipboardData.setData("text/plain", "ab");
  sendClipboardEvent(editor.getContainer(), "copy", clipboardData);
  setCaretAfter(editor, "c");
  sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
  // The end of the copied line comes along, so the "d" behind the caret moves to a line of its
  // own.
  expect(contentOf(editor)).toBe(`<div>ab</div>${code("x")}<div>cab</div><div>d</div>`);
});

// The selections start within the code or within the label "js". Both copies must have the full
// header, as a code block can't do with a part of it.
test.each([
  ["yc", `${code("y")}<div>c</div>`],
  // Shift and an arrow key reach the label.
  ["sx", `${code("x")}<div><br></div>`],
])("%j is copied with the whole header of the code block", (text, copied) => {
  const editor = createEditor({ html: `<div>a</div>${code("xy")}<div>cd</div>` });
  const clipboardData = new DataTransfer();
  selectText(editor, text);
  clipboardData.setData("text/plain", String(editor.getSelector().getLiveSelection()));
  sendClipboardEvent(editor.getContainer(), "copy", clipboardData);
  setCaretAfter(editor, "a");
  sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
  expect(contentOf(editor)).toBe(`<div>a</div>${copied}${code("xy")}<div>cd</div>`);
});

/**
 * Merged is a piece of markup for the start tag and has to begin with a blank.
 */
const cell = (text: string, merged = "") => `<div class="table-cell"${merged}>${text}</div>`;

test.each([
  ['<div>ab <img alt="i"> cd</div><div>ef</div>', "ab\ncd\nef"],
  ['<div><img alt="i">ab</div><div><br></div><div>cd<img alt="i"></div>', "ab\n\ncd"],
  [
    `<div>ab</div><div class="html-editor-table"><div class="table-row">${cell("c")}${cell("d")}</div>
      <div class="table-row">${cell("e", ' data-colspan="2"')}</div></div><div>f</div>`,
    "ab\nc\td\ne\t\nf",
  ],
])("the words of %s are copied with a line for each line and row", (html, text) => {
  const editor = createEditor({ html });
  const clipboardData = new DataTransfer();
  // Selected through the browser's own selection, so the editor has to work out the text by itself
  // and write it to the empty clipboard.
  editor.getSelector().getLiveSelection()?.selectAllChildren(editor.getContainer());
  sendClipboardEvent(editor.getContainer(), "copy", clipboardData);
  // A picture parts the words around it like a line break, and a tab parts cells. The cell over
  // two columns is followed by a tab for the column it covers, hence "e\t".
  expect(clipboardData.getData("text/plain").trimEnd()).toBe(text);
});

test("copied items and lines stay apart in preformatted text, which their picture follows", () => {
  const editor = createEditor({ html: '<ul><li>ab</li><li>cd<br><img alt="">ef</li></ul><pre>x</pre>' });
  const clipboardData = new DataTransfer();
  selectText(editor, "abcdef");
  clipboardData.setData("text/plain", String(editor.getSelector().getLiveSelection()));
  sendClipboardEvent(editor.getContainer(), "copy", clipboardData);
  setCaretAfter(editor, "x");
  sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
  // Preformatted text can't take the picture, so it follows in a line of its own. The items and
  // the break turn into newlines.
  expect(contentOf(editor)).toContain('<pre>xab\ncd\nef</pre><div><img alt=""></div>');
});

test("a selection that ends before a text block is cut, and one in it outlasts a drag out of it", () => {
  const editor = createEditor({ html: `<div>ab</div>${copiedPieces["a text block"]}<div>c</div>` });
  const container = editor.getContainer();
  const block = container.querySelector<HTMLElement>(".block-content") as HTMLElement;
  const range = document.createRange();
  range.setStart(container.querySelector("div")?.firstChild as Node, 0);
  // Ends at the very front of the block's content, so nothing of the block is selected and the cut
  // must leave it in place.
  range.setEnd(block, 0);
  editor.getSelector().select(range);
  sendClipboardEvent(container, "cut", new DataTransfer());
  expect(contentOf(editor)).toBe(`<div><br></div>${copiedPieces["a text block"]}<div>c</div>`);
  // Stands in for the block plugin, which is not loaded here.
  block.contentEditable = "true";
  selectText(editor, "a");
  // A drag that ends outside the block causes a click on the container, and that must not drop the
  // selection.
  container.click();
  expect(String(editor.getRange())).toBe("a");
});

test("in preformatted text, a line that was copied whole takes the place of an empty one, without labels", () => {
  // The parser drops a newline right after the start tag, so the text begins with one empty line
  // and then "x".
  const editor = createEditor({ html: `<pre>\n\nx</pre><div>a</div>${code("b")}` });
  const clipboardData = new DataTransfer();
  const pasteAbove = () => {
    editor.getSelector().setCaret(editor.getContainer().querySelector("pre")?.firstChild as Node, 0);
    sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
  };
  // The whole line fills the empty one, which gives "cd\nx" and not another empty line.
  clipboardData.setData("text/plain", "cd\n");
  pasteAbove();
  const copyAndPasteAbove = (selected: string, copied: string) => {
    selectText(editor, selected);
    clipboardData.setData("text/plain", copied);
    sendClipboardEvent(editor.getContainer(), "copy", clipboardData);
    pasteAbove();
  };
  // The label "js" is on the clipboard but not pasted, so the text is now "a\nbcd\nx".
  copyAndPasteAbove("ajsb", "a\njs\nb");
  // The selection ends within the label, so just the line "a" with its end is left to paste. It
  // goes in front, which makes "a\na\nbcd\nx".
  copyAndPasteAbove("aj", "a\nj");
  expect(editor.getContainer().querySelector("pre")?.textContent).toBe("a\na\nbcd\nx");
});

test.each([
  ["<div>x</div><pre><br></pre>", "<div>x</div><pre>ab\ncd\n</pre>"],
  [
    "<table><tbody><tr><td><br></td></tr></tbody></table>",
    "<table><tbody><tr><td>ab<br>cd</td></tr></tbody></table>",
  ],
])("two lines of another program that are pasted into %s one after the other stay apart", (html, pasted) => {
  const editor = createEditor({ html });
  // The break is what keeps the empty line open, so its parent is the place to paste into,
  // whichever element that is.
  const lineBreak = editor.getContainer().querySelector("br") as HTMLElement;
  editor.getSelector().setCaret(lineBreak.parentElement as HTMLElement, 0);
  for (const text of ["ab\n", "cd\n"]) {
    const clipboardData = new DataTransfer();
    clipboardData.setData("text/plain", text);
    sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
  }
  // The first line takes the place of the empty one, and its newline is remembered for the second.
  // The text keeps a newline at its end, while the cell needs no further break.
  expect(contentOf(editor)).toBe(pasted);
});

test("a line that is copied whole and pasted twice into an empty one makes two lines", () => {
  const editor = createEditor({ html: "<div>ab</div><div><br></div>" });
  const clipboardData = new DataTransfer();
  const range = document.createRange();
  range.setStart(textNodesOf(editor.getContainer())[0] as Text, 0);
  // Up to the front of the empty line, so the line is copied together with its end.
  range.setEnd(editor.getContainer().lastElementChild as Element, 0);
  editor.getSelector().select(range);
  clipboardData.setData("text/plain", "ab\n");
  sendClipboardEvent(editor.getContainer(), "copy", clipboardData);
  range.collapse(false);
  editor.getSelector().select(range);
  for (let count = 0; count < 2; count++) sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
  // The first paste fills the empty line and the second one adds a line, so there are three and no
  // empty one is left.
  expect(contentOf(editor)).toBe("<div>ab</div><div>ab</div><div>ab</div>");
});

/**
 * The markup that the link plugin gives a text.
 */
const linked = (text: string) =>
  `<a class="text-blue-500 hover:text-blue-700 underline" href="#x" target="_self" contenteditable="false">${text}</a>`;

// Others select a single range.
test
  .runIf(server.browser === "firefox")
  .each<[name: string, act: (editor: HtmlEditor) => unknown, cells: string[]]>([
    ["Enter", () => pressKeys("{Enter}"), ["<br><br>", "<br>"]],
    ["paste", (editor) => paste(editor, "x"), ["x", "<br>"]],
    [
      "a list",
      (editor) => editor.triggerEvent("lists-unordered"),
      ['<ul class="list-disc pl-8 my-4 space-y-2" dir="auto"><li class="pl-2">a</li></ul>', "b"],
    ],
    [
      "a format after an alignment",
      (editor) => {
        // Two formats in a row, so the selection of both cells has to outlast the first.
        for (const style of ["alignCenter", "bold"] as const) editor.getTextFormatter().toggleStyle(style);
      },
      [..."ab"].map(
        (text) =>
          `<div class="format-text-block format-align-center"><span class="format-bold">${text}</span></div>`,
      ),
    ],
    [
      "a link",
      async (editor) => {
        editor.triggerEvent("link");
        await pressKeys("#x{Enter}");
      },
      [linked("a"), linked("b")],
    ],
  ])(
  "%s treats cells that are selected by a range each like a selection across them",
  async (_, act, cells) => {
    const editor = createEditor({ html: foreignFrames.table(["a", "b"]) });
    await loadPlugins(editor, ["lists", "link"]);
    // Puts the selection into the editor before its ranges are exchanged for one around each cell.
    selectText(editor, "a");
    const selection = editor.getSelector().getLiveSelection();
    selection?.removeAllRanges();
    for (const cell of editor.getContainer().querySelectorAll("td")) {
      const range = document.createRange();
      // Encloses the cell itself and not its content, so the ends of the ranges lie in the row.
      range.selectNode(cell);
      selection?.addRange(range);
    }
    await act(editor);
    // Enter, typing and pasting empty both cells and act in the first, the list takes in the first
    // cell alone, and formats and links reach both.
    expect(contentOf(editor)).toBe(foreignFrames.table(cells));
  },
);

test("the line breaks and blanks of a heading that was preformatted text outlast joining and copying it", () => {
  const editor = createEditor({ html: '<div>ab</div><h2 style="white-space: pre-wrap">cd\n  e\nf</h2>' });
  // The newline in front of this line has become the border between two headings. The two blanks
  // are kept by making the first one non-breaking, and the other newline is now a break.
  const rest = '<h2 style="white-space: pre-wrap">&nbsp; e<br>f</h2>';
  const clipboardData = new DataTransfer();
  selectText(editor, "e\nf");
  clipboardData.setData("text/plain", "e\nf");
  sendClipboardEvent(editor.getContainer(), "copy", clipboardData);
  // Deletes the end of the first line and the start of the heading's first one, so "a" and "d"
  // meet in one line and the rest stays a heading.
  selectText(editor, "bc");
  editor.edit(deleteRange);
  expect(contentOf(editor)).toBe(`<div>ad</div>${rest}`);
  sendClipboardEvent(editor.getContainer(), "paste", clipboardData);
  expect(contentOf(editor)).toBe(`<div>ae<br>fd</div>${rest}`);
});

test("the last line of a caption that was cut whole comes back without an empty one", () => {
  const html = "<figure><figcaption>ab</figcaption></figure><div>c</div>";
  const editor = createEditor({ html });
  selectText(editor, "ab");
  const range = editor.getRange() as Range;
  // Includes the end of the caption, although the next line isn't touched.
  range.setEnd(editor.getContainer().lastElementChild as Element, 0);
  editor.getSelector().select(range);
  cutAndPasteBack(editor, "ab\n");
  expect(contentOf(editor)).toBe(html);
});

test("a rule that is inserted in preformatted text goes between that and the list below", () => {
  const editor = createEditor({ html: "<pre>a</pre><ul><li>b</li></ul>" });
  setCaretAfter(editor, "a");
  editor.insertContent("<hr>");
  // The rule can't split the preformatted text, and an empty line is put behind it so that the
  // caret has a place before the list.
  expect(contentOf(editor)).toBe("<pre>a</pre><hr><div><br></div><ul><li>b</li></ul>");
});

// Without its rule, the text would run together as "abcd", so a break has to take its place. In
// the second case there is one already, and no other may be added.
test.each([
  ["<ul><li>ab<hr>cd</li></ul>", "ab", "<ul><li>ab<br>cd</li></ul>"],
  ["<ul><li>ab<br><hr>cd</li></ul>", "ab", "<ul><li>ab<br>cd</li></ul>"],
  [
    "<table><tbody><tr><td>ab<hr>cd</td></tr></tbody></table>",
    "ab",
    "<table><tbody><tr><td>ab<br>cd</td></tr></tbody></table>",
  ],
])("the lines around a rule that is deleted from %s stay apart", async (html, above, expected) => {
  const editor = createEditor({ html });
  setCaretAfter(editor, above);
  await pressKeys("{Delete}");
  expect(contentOf(editor)).toBe(expected);
  // The same deletion once more, this time with the rule itself selected instead of a key pressed
  // in front of it.
  editor.replaceContent(html);
  const range = document.createRange();
  range.selectNode(editor.getContainer().querySelector("hr") as Element);
  editor.getSelector().select(range);
  editor.edit(deleteRange);
  expect(contentOf(editor)).toBe(expected);
});

test("what is typed over a selection from the front of a table into it goes into its first cell", async () => {
  const editor = createEditor({ html: `<div>a</div>${foreignFrames.table(["", "bc"])}` });
  selectText(editor, "b");
  const range = editor.getRange() as Range;
  // Offset 1 of the container is between the first line and the table, so the selection starts
  // outside the cells and ends behind "b".
  range.setStart(editor.getContainer(), 1);
  editor.getSelector().select(range);
  await pressKeys("x");
  expect(contentOf(editor)).toBe(`<div>a</div>${foreignFrames.table(["x", "c"])}`);
});

test("a part of a mention is cut with the rest of it, and a chart goes behind preformatted text", () => {
  const mention = '<span class="mention" contenteditable="false">@ann</span>';
  const chart = '<div class="chart-container" contenteditable="false"><img></div>';
  const editor = createEditor({ html: `<div>a${mention}</div>${chart}<pre>x</pre>` });
  const container = editor.getContainer();
  // The cut comes before the caret is moved, as it needs the selection. Each move has a clipboard
  // of its own, so nothing is left from the one before.
  const moveBehindX = () => {
    const clipboardData = new DataTransfer();
    sendClipboardEvent(container, "cut", clipboardData);
    setCaretAfter(editor, "x");
    sendClipboardEvent(container, "paste", clipboardData);
  };
  // Leaves out the @, yet the mention has to move as a whole.
  selectText(editor, "ann");
  moveBehindX();
  container.querySelector("img")?.click();
  moveBehindX();
  // An empty line stays where the chart was, and another one follows it in its new place.
  expect(contentOf(editor)).toBe(`<div>a</div><div><br></div><pre>x${mention}</pre>${chart}<div><br></div>`);
});

test("a selection is cut that starts at the end of a chart", () => {
  const chart = '<div class="chart-container" contenteditable="false"><img></div>';
  const editor = createEditor({ html: `${chart}<div>ab</div>` });
  selectText(editor, "a");
  const range = editor.getRange() as Range;
  // Behind the picture but still inside the chart, so the chart counts as not selected and must
  // stay.
  range.setStart(editor.getContainer().firstElementChild as Element, 1);
  editor.getSelector().select(range);
  sendClipboardEvent(editor.getContainer(), "cut", new DataTransfer());
  expect(contentOf(editor)).toBe(`${chart}<div>b</div>`);
});

test.each([
  ["a|b ‹cd¶ef g›h", "acd¶ef g|b h"],
  ["ab ‹cd¶ef g›h¶x|y", "ab h¶xcd¶ef g|y"],
])("moving the selection in %s to the caret by mouse gives %s, in one step", async (before, after) => {
  const editor = createEditor();
  const container = editor.getContainer();
  // Both sketches have the same text, and differ in whether they hold the caret or the selection.
  const place = parseSketch(before.replace(/[‹›]/g, ""));
  const source = parseSketch(before.replace("|", ""));
  editor.replaceContent(htmlOf(place.text));
  await loadPlugins(editor, ["history"]);
  select(editor, place);
  // Measured while the caret is at the target, as selecting the source moves it away. Half the
  // height is added later to aim at the middle of the line.
  const { left, top, height } = (editor.getRange() as Range).getBoundingClientRect();
  select(editor, source);
  const dataTransfer = new DataTransfer();
  dataTransfer.setData("text/plain", String(editor.getSelector().getLiveSelection()));
  container.dispatchEvent(new DragEvent("dragstart", { dataTransfer }));
  const point = { clientX: left, clientY: top + height / 2 };
  container.dispatchEvent(new DragEvent("drop", { ...point, dataTransfer, cancelable: true }));
  expect(writeSketch(readSketch(editor))).toBe(after);
  editor.triggerEvent("undo");
  // One undo has to take back both the removal and the insertion and select the source again. It
  // may finish later, so the document is polled.
  await expect.poll(() => writeSketch(readSketch(editor))).toBe(writeSketch(source));
});

test("what is typed over a chart stays apart from the text below it", async () => {
  const chart = '<div class="chart-container" contenteditable="false"><img></div>';
  const editor = createEditor({ html: `<div class="chart-wrapper">${chart}ab</div>` });
  editor.getContainer().focus();
  editor.getContainer().querySelector("img")?.click();
  await pressKeys("x");
  // The text gets an element of its own. Put directly into the wrapper, it would run into "ab".
  expect(contentOf(editor)).toBe('<div class="chart-wrapper"><div>x</div>ab</div>');
});

test("text is dropped where the pointer is, and leaves selected cells alone", () => {
  const cells = "<table><tbody><tr><td>ab</td><td>cd</td></tr></tbody></table>";
  const editor = createEditor({ html: `${cells}<div>ef</div>` });
  // A selection across two cells, which the drop must neither replace nor empty.
  selectText(editor, "bc");
  const line = editor.getContainer().lastElementChild as HTMLElement;
  const { left, top, height } = line.getBoundingClientRect();
  const dataTransfer = new DataTransfer();
  dataTransfer.setData("text/plain", "x");
  const place = { clientX: left, clientY: top + height / 2 };
  // No drag began in the editor, so the text comes from outside and nothing is removed.
  editor.getContainer().dispatchEvent(new DragEvent("drop", { ...place, dataTransfer, cancelable: true }));
  expect(contentOf(editor)).toBe(`${cells}<div>xef</div>`);
});

test("a picture is moved by dragging it, whatever else is selected", () => {
  const editor = createEditor({ html: '<div>a<img alt="i">b</div><div>cd</div>' });
  const container = editor.getContainer();
  selectText(editor, "cd");
  const dataTransfer = new DataTransfer();
  dataTransfer.setData("text/plain", "i");
  const picture = container.querySelector("img") as HTMLElement;
  // Sent from the picture and bubbling up to the container, so the event's target tells what is
  // dragged while "cd" stays selected.
  picture.dispatchEvent(new DragEvent("dragstart", { dataTransfer, bubbles: true }));
  const { left, top, height } = (container.lastElementChild as HTMLElement).getBoundingClientRect();
  const place = { clientX: left, clientY: top + height / 2 };
  container.dispatchEvent(new DragEvent("drop", { ...place, dataTransfer, cancelable: true }));
  expect(contentOf(editor)).toBe('<div>ab</div><div><img alt="i">cd</div>');
});

/**
 * True if the last cell opened before `to` was not closed before `from`. In `ab¶{[cd][ef]}¶gh`, a
 * caret at 6 finds "[" at 4 and no "]", so it is in a cell; at 14 it finds "[" at 8 and "]" at 11,
 * so it is not. A selection that runs from a line into a cell counts too.
 */
function isInCell({ text, from, to }: Sketch): boolean {
  return text.lastIndexOf("[", to - 1) > text.slice(0, from).lastIndexOf("]");
}

/** Not beside a table or a rule, nor in front of what a line looks like. */
function isCaretPlace(text: string, index: number): boolean {
  // Both ends of the text count as the border of a line.
  const [before, after] = [text[index - 1] ?? "¶", text[index] ?? "¶"];
  // In an empty cell, the position between "[" and "]" is allowed. In `#ef` the first caret place
  // is behind the mark.
  return !/[{}▬]/.test(before + after) && !(before === "]" || after === "[") && !/[#•]/.test(after);
}
