/*
 * Checks the undo stack and the word diff on plain strings, without an editor.
 */
import { expect, test } from "vitest";
import { diffHtml, renderDiff } from "./diff.ts";
import { HistoryManager } from "./history-manager.ts";

test("the stack keeps the newest hundred states, and a change after undo ends redo", () => {
  const manager = new HistoryManager();
  for (let count = 1; count <= 120; count++) manager.addState(String(count));
  // With the empty initial state there were 121, and the newest hundred are "21" to "120".
  expect(manager.getStates()[0]?.content).toBe("21");
  expect([manager.redo(), manager.undo(), manager.undo()]).toEqual([undefined, "119", "118"]);
  // Equal to the current state, so nothing is added and the states ahead survive; "other" then
  // drops them.
  manager.addState("118");
  expect(manager.canRedo()).toBe(true);
  manager.addState("other");
  expect([manager.redo(), manager.undo()]).toEqual([undefined, "118"]);
});

test("a hundred states of a document with a large picture hold it once", () => {
  const manager = new HistoryManager();
  const documentOf = (count: number) => `<p>–</p><img src="data:,${"x".repeat(1e6)}"><p>${count}</p>`;
  const { heapUsed } = process.memoryUsage();
  for (let count = 0; count < 100; count++) manager.addState(documentOf(count));
  // A copy in each state would take at least a byte for each of the million characters, which
  // makes 1e8 bytes for a hundred states.
  expect(process.memoryUsage().heapUsed - heapUsed).toBeLessThan(1e8);
  expect(manager.undo()).toBe(documentOf(98));
});

test.each([
  ["one two", "one new two", "one [+new][+ ]two"],
  ["a b", "a c", "a [-b][+c]"],
  ["a b c", "a c", "a [-b][- ]c"],
  ["", "<p>a</p>", "<p>[+a]</p>"],
  ["<h1>a</h1>", "<h2>a</h2>", "<h2>a</h2>"],
  ['a<img src="x">', "a", 'a[-<img src="x">]'],
])("the diff from %j to %j", (before, after, expected) => {
  // Shortens the marks to brackets. The inputs have no spans of their own, so each closing tag
  // belongs to a mark.
  const marked = renderDiff(diffHtml(before, after))
    .replaceAll('<span class="diff-add">', "[+")
    .replaceAll('<span class="diff-remove">', "[-")
    .replaceAll("</span>", "]");
  expect(marked).toBe(expected);
});
