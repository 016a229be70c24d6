import { expect, test } from "vitest";
import { commonConfig, type ModelerConfig } from "./modeler-config.ts";
import { commandIdOf, createToolbarItems, type ToolbarItem, visibleItems } from "./toolbar-config.ts";

const unlisted: ToolbarItem = { type: "button", action: "TEST.TOOLBAR.ACTIONS.print" };
const items = [...createToolbarItems("TEST", () => true), unlisted];
const layout = (config: Partial<ModelerConfig>, modelType?: string) =>
  visibleItems(items, { ...commonConfig, ...config }, modelType)
    .map((item) => commandIdOf(item) || "|")
    .join(" ");

test.each<[Partial<ModelerConfig>, RegExp]>([
  [{}, /sameSize \| zoomIn .* removeBendPoint help$/],
  [{ showImport: true }, /removeBendPoint importProcess help$/],
  [{ showSameSize: false }, /alignHorizontal zoomIn/],
  [{ showSameSize: false, showValidation: true }, /alignHorizontal \| zoomIn .* \| validate help$/],
  [{ showUndo: false, showRedo: false }, /deleteItem \| alignVertical/],
])("separators follow their groups with %j", (config, expected) => expect(layout(config)).toMatch(expected));

test("a form model ignores the flags and drops the diagram's tools", () => {
  expect(layout({ showCut: false, showExport: true }, "form")).toBe(
    "cut copy paste deleteItem undo redo zoomIn zoomOut zoomActual zoomFit help print",
  );
});
