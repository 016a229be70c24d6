/*
 * Checks which toolbar entries are visible, and in which order, for a given configuration,
 * separator list and model type. A helper builds the standard entries, adds a button that no tool
 * stands for, and turns the visible ones into a line of text that the cases match. Separators
 * appear in it as "|".
 */
import { expect, test } from "vitest";
import { commonConfig, type ModelerConfig } from "./modeler-config.ts";
import { commandIdOf, createToolbarItems, type ToolbarItem, visibleItems } from "./toolbar-config.ts";
import { caseSeparators, workflowSeparators } from "./toolbar-separators.ts";

const unlisted: ToolbarItem = { type: "button", action: "TEST.TOOLBAR.ACTIONS.print" };
/**
 * A grouped separator has no action, so its command id is empty and becomes "|". The flags in
 * `config` override the common ones.
 */
const layout = (config: Partial<ModelerConfig>, modelType?: string, separators = workflowSeparators) =>
  visibleItems(
    [...createToolbarItems("TEST", separators, () => true), unlisted],
    separators,
    { ...commonConfig, ...config },
    modelType,
  )
    .map((item) => commandIdOf(item) || "|")
    .join(" ");

// In the third case `sameSize` is hidden and `zoomFit` doesn't count without `showValidation`, so
// the line before `zoomIn` goes. The fourth case sets that flag and the line returns.
test.each<[Partial<ModelerConfig>, RegExp]>([
  [{}, /sameSize \| zoomIn .* removeBendPoint help$/],
  [{ showImport: true }, /removeBendPoint importProcess help$/],
  [{ showSameSize: false }, /alignHorizontal zoomIn/],
  [{ showSameSize: false, showValidation: true }, /alignHorizontal \| zoomIn .* \| validate help$/],
  [{ showUndo: false, showRedo: false }, /deleteItem \| alignVertical/],
])("separators follow their groups with %j", (config, expected) => expect(layout(config)).toMatch(expected));

test.each<[Partial<ModelerConfig>, RegExp]>([
  [{}, /sameSize \| zoomIn .* zoomFit \| addBendPoint removeBendPoint \| help/],
  [{ showImport: true }, /removeBendPoint \| importProcess \| help/],
  [{ showSameSize: false }, /alignHorizontal \| zoomIn/],
  [{ showCut: false, showCopy: false, showPaste: false, showDelete: false }, /^undo/],
])("a case's separators close their own groups with %j", (config, expected) =>
  expect(layout(config, undefined, caseSeparators)).toMatch(expected),
);

test("a host's own help button and separators show, whatever else they do", () => {
  const own: ToolbarItem[] = [
    { type: "button", id: "help-button", action: "TEST.TOOLBAR.ACTIONS.ownHelp" },
    { type: "button", action: "TEST.TOOLBAR.ACTIONS.seperator" },
    unlisted,
  ];
  // The separator list is empty because the host's separator is recognised by its action, not by a
  // group.
  const shown = (showHelp: boolean) => visibleItems(own, [], { ...commonConfig, showHelp }, undefined);
  expect([shown(true), shown(false)]).toEqual([own.slice(0, 2), [own[1]]]);
});

test("a form model ignores the flags and drops the diagram's tools", () => {
  // `print` shows up here because a form model keeps unknown buttons too.
  expect(layout({ showCut: false, showExport: true }, "form")).toBe(
    "cut copy paste deleteItem undo redo zoomIn zoomOut zoomActual zoomFit help print",
  );
});
