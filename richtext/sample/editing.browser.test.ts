import { describe, expect, test } from "vitest";
import type { HtmlEditor } from "#richtext/core";
import {
  backspace,
  contentOf,
  createEditor,
  enter,
  forwardDelete,
  htmlOf,
  parseSketch,
  pressKeys,
  readSketch,
  reopen,
  type Sketch,
  select,
  type,
  writeSketch,
} from "#richtext/testing";
import { loadPlugins, type PluginName, pluginNames } from "../define.ts";

const pluginSets: Record<string, PluginName[]> = {
  none: [],
  forms: ["history", "alignment", "typography", "font", "color", "lists", "link"],
  all: pluginNames.filter((name) => name !== "toolbar"),
};

/** Documents with a caret or a selection. */
const places = `
  | a|b |ab ab| a‹b›c ‹abc› ab|¶cd ab¶|cd ab¶|¶cd ‹ab¶›cd a‹b¶c›d a‹b¶cd¶e›f
  #ab|¶cd #a|b¶cd #|ab¶cd #‹ab¶›cd ab¶#|cd ¶#|ab |¶#ab
  •a|b¶•cd •ab¶•|cd •ab¶•|¶•cd •|ab¶•cd ab¶•|cd a‹b¶•cd¶•e›f
  a|◆b a◆|b ◆| a‹◆›b ab¶▬¶|cd ab|¶▬¶cd
  ab|¶{[cd][ef]}¶gh ab¶{[cd][ef]}¶|gh ab¶{[cd][ef]}¶| |¶{[cd][ef]}¶gh
  ab¶{[|cd][ef]}¶gh ab¶{[cd|][ef]}¶gh ab¶{[|][ef]}¶gh
  ab¶{[c‹d][e›f]}¶gh a‹b¶{[c›d][ef]}¶gh ab¶{[cd][e‹f]}¶g›h a‹b¶{[cd][ef]}¶g›h ab¶‹{[cd][ef]}›¶gh
  ab|¶{[cd]}¶gh ab¶{[cd]}¶|gh |¶{[cd]}¶gh a‹b¶{[c›d]}¶gh a‹b¶{[cd]}¶g›h
  a_‹b›_c a_|b a|_b a↵|b a|↵b a↵‹b›`
  .trim()
  .split(/\s+/)
  .map((place) => place.replaceAll("_", " "));

interface Operation {
  keys?: string;
  run?(editor: HtmlEditor): unknown;
  model(before: Sketch): Sketch;
}

const operations: Record<string, Operation> = {
  typing: { keys: "x", model: (before) => type(before, "x") },
  Enter: { keys: "{Enter}", model: enter },
  "Shift+Enter": { keys: "{Shift>}{Enter}{/Shift}", model: (before) => type(before, "↵") },
  Backspace: { keys: "{Backspace}", model: backspace },
  Delete: { keys: "{Delete}", model: forwardDelete },
  paste: { run: (editor) => paste(editor, "p q"), model: (before) => type(before, "p q") },
};

/** `SEED=0` tries every case, which takes minutes; any other seed a part of them. */
const seed = Number(import.meta.env.SEED);
const part = <Item>(items: Item[], size: number) =>
  items.filter((_, index) => seed === 0 || (index * 7919 + seed * 31) % items.length < size);

function paste(editor: HtmlEditor, text: string): void {
  const clipboardData = new DataTransfer();
  clipboardData.setData("text/plain", text);
  editor.getContainer().dispatchEvent(new ClipboardEvent("paste", { clipboardData, cancelable: true }));
}

async function show(editor: HtmlEditor, sketch: Sketch): Promise<void> {
  editor.replaceContent(htmlOf(sketch.text));
  await new Promise((resolve) => setTimeout(resolve));
  select(editor, sketch);
}

/** What is wrong after an operation that should have led to `expected`. */
async function findFaults(editor: HtmlEditor, before: string, expected: string): Promise<string[]> {
  const faults: string[] = [];
  const check = (name: string, found: string, wanted: string) => {
    if (found !== wanted)
      faults.push(`${before} ${name} ${found} instead of ${wanted}: ${contentOf(editor)}`);
  };
  check("became", writeSketch(readSketch(editor)), expected);
  const changed = expected.replace(/[|‹›]/g, "") !== before.replace(/[|‹›]/g, "");
  if (changed && editor.hasHandlers("undo")) {
    editor.triggerEvent("undo");
    await new Promise((resolve) => setTimeout(resolve));
    check("was undone to", writeSketch(readSketch(editor)), before);
    editor.triggerEvent("redo");
    await new Promise((resolve) => setTimeout(resolve));
    check("was redone to", writeSketch(readSketch(editor)), expected);
  }
  const stored = new Set(await reopen(editor, 2));
  if (stored.size > 1) faults.push(`${before} is reopened as ${[...stored].join(" and ")}`);
  return faults;
}

/** What a random document is made of. */
const pieces = ["ab", "c d", "", "#ef", "•gh", "•ij", "a◆b", "▬", "{[kl][mn]}", "{[][op]}"];

describe.each(Object.entries(pluginSets))("with the plugins %s", (_, plugins) => {
  test.each(Object.entries(operations))(
    "%s edits like a plain text editor",
    { timeout: 120_000 },
    async (_name, operation) => {
      const editor = createEditor();
      await loadPlugins(editor, plugins);
      const faults: string[] = [];
      for (const place of part(places, 8)) {
        const before = parseSketch(place);
        await show(editor, before);
        if (operation.keys) await pressKeys(operation.keys);
        await operation.run?.(editor);
        faults.push(...(await findFaults(editor, place, writeSketch(operation.model(before)))));
      }
      expect(faults).toEqual([]);
    },
  );

  test("and so do random edits one after the other", { timeout: 120_000 }, async () => {
    const editor = createEditor();
    await loadPlugins(editor, plugins);
    let state = seed + 1;
    const random = (count: number) => {
      state = (state * 48271) % 2147483647;
      return state % count;
    };
    for (let round = 0; round < (seed === 0 ? 40 : 4); round++) {
      const text = Array.from({ length: 2 + random(4) }, () => pieces[random(pieces.length)]).join("¶");
      await show(editor, { text, from: 0, to: 0 });
      const steps: string[] = [];
      for (let step = 0; step < 8; step++) {
        const { text: present } = readSketch(editor);
        const stops = Array.from({ length: present.length + 1 }, (_, index) => index).filter((index) =>
          isCaretPlace(present, index),
        );
        const [from = 0, to = 0] = [stops[random(stops.length)], stops[random(stops.length)]]
          .map(Number)
          .toSorted((a, b) => a - b);
        const before = { text: present, from, to: random(2) ? to : from };
        const names = Object.keys(operations);
        const name = names[random(names.length)] as string;
        const operation = operations[name] as Operation;
        select(editor, before);
        if (operation.keys) await pressKeys(operation.keys);
        await operation.run?.(editor);
        const expected = writeSketch(operation.model(before));
        steps.push(`${name} in ${writeSketch(before)}`);
        expect(writeSketch(readSketch(editor)), `${steps.join(", ")}: ${contentOf(editor)}`).toBe(expected);
      }
      expect(new Set(await reopen(editor, 2)).size, steps.join()).toBe(1);
    }
  });
});

/** Not beside a table or a rule, nor in front of what a line looks like. */
function isCaretPlace(text: string, index: number): boolean {
  const [before, after] = [text[index - 1] ?? "¶", text[index] ?? "¶"];
  return !/[{}▬]/.test(before + after) && !(before === "]" || after === "[") && !/[#•]/.test(after);
}
