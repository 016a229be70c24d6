/*
 * Checks the layout editor's logic without rendering it: the way from a layout to a draft and
 * back, the edits of slots, keys, tools and export dialogs, and two helpers from the layouts
 * folder. Most cases start from a preset that `readLayout` has turned into a draft, apply one
 * edit, and compare the slot together with the keys of the entries, because an edit has to keep
 * the two in step. Expected key lists are in order, so a change of the walk through the layout
 * shows up here too.
 */
import { describe, expect, test, vi } from "vitest";
import { layoutEvents } from "../layouts/layout-events.ts";
import { editList } from "../layouts/list-edits.ts";
import { layoutPresets, libraryLayout } from "../layouts/presets.ts";
import { readLayout, writeLayout } from "./layout-draft.ts";
import {
  addExportOptionEntry,
  changeLayoutKey,
  checkLayoutKey,
  chooseExportDialog,
  editToolProp,
  exportFormChoices,
  pickComponent,
} from "./layout-edits.ts";

/**
 * Takes a draft as well as a slot state, as both have `entries`.
 */
const keysOf = ({ entries }: { entries: { key: string }[] }) => entries.map(({ key }) => key);

describe("reading and writing", () => {
  // Holds what the editor has to carry through untouched: settings that are themselves named `key`
  // and `type`, and a toolbar that it doesn't know.
  const foreign = {
    ...layoutPresets.Simple,
    customButton: { label: "Go", key: "g", type: "primary" },
    sideToolbar: "side",
    side: [{ component: "PagesTabButton" }],
  };

  // `toEqual` ignores the order of keys and members that are `undefined`, so the layouts have to
  // agree in content only.
  test.each(Object.entries({ ...layoutPresets, libraryLayout, foreign }))("%s stays the same", (_, layout) =>
    expect(writeLayout(readLayout(layout))).toEqual(layout),
  );

  // "side" has no value in the layout and still gets a bare entry. The pane without a component
  // has no key, and so adds none.
  test("panes side by side become a split pane, and no panes the page container", () => {
    const panes = [
      { component: "PageContainer" },
      { component: "TabContainer", layoutKey: "side" },
      { component: "" },
    ];
    expect(readLayout({ mainContainer: panes }).entries).toEqual([
      {
        key: "mainContainerLayoutKey",
        type: "FullSizeSplitPane",
        primary: "first",
        sidebarName: "side",
        panes,
      },
      { key: "side", type: "TabContainer" },
    ]);
    expect(readLayout({})).toMatchObject({ root: { component: "PageContainer" }, entries: [] });
  });

  // `pickComponent` removes just the entry of the replaced root. Those of its inner panes stay in
  // the draft, and `writeLayout` leaves them out because no slot leads to them now.
  test("the entries below a replaced pane aren't written", () => {
    const draft = readLayout(layoutPresets.NoExport);
    const { slot, entries } = pickComponent(
      { slot: draft.root, entries: draft.entries },
      "PageContainer",
      {},
    );
    expect(Object.keys(writeLayout({ ...draft, root: slot, entries }))).toEqual([
      "topToolbar",
      "toolbarFull",
      "container",
    ]);
  });
});

describe("slots", () => {
  // The preset's root has the key "split" and holds the tab container "sidebar"; the key lists
  // below build on these two.
  const { root, entries } = readLayout(layoutPresets["A11Y-NoExp"]);
  const split = { slot: root, entries };
  const tabs = { slot: { component: "TabContainer", layoutKey: "sidebar" }, entries };
  const empty = { slot: { component: "" }, entries };

  // The tab container takes its key from the sidebar's name. "split" is taken, so the new split
  // pane counts on to "split2". The custom pane has no key, thus no entry, but gets a title
  // because the place is a tab.
  test.each([
    ["TabContainer", { sidebarName: "right" }, { layoutKey: "right" }, ["right"]],
    ["FullSizeSplitPane", {}, { layoutKey: "split2" }, ["split2"]],
    ["CustomPane", { isTitled: true }, { title: "Custom", props: { eventKey: "custom" } }, []],
  ])("picking %s", (component, place, fields, added) => {
    const picked = pickComponent(empty, component, place);
    expect(picked.slot).toEqual({ component, ...fields });
    expect(keysOf(picked)).toEqual(["split", "sidebar", ...added]);
  });

  // The second pick finds the key already there and adds nothing, so the entries equal those after
  // the first. Renaming one slot then copies the shared entry, and picking another component
  // leaves it in place.
  test("two stamp panes share their tools, which stay for one when the other changes", () => {
    const first = pickComponent(empty, "StampPane", {});
    const { slot, entries } = pickComponent({ ...first, slot: { component: "" } }, "StampRasterPane", {});
    expect([slot.layoutKey, entries]).toEqual([first.slot.layoutKey, first.entries]);
    for (const changed of [
      changeLayoutKey({ slot, entries }, "own", false, {}),
      pickComponent({ slot, entries }, "PageContainer", {}),
    ])
      expect(changed.entries).toContainEqual(first.entries.at(-1));
  });

  // A taken key changes nothing without `reuse`. With it, the slot gives up "split" and only
  // "sidebar" is left. An empty key is refused as well.
  test.each([
    ["main", false, "main", ["main", "sidebar"]],
    ["sidebar", false, "split", ["split", "sidebar"]],
    ["sidebar", true, "sidebar", ["sidebar"]],
    ["", false, "split", ["split", "sidebar"]],
  ])("the key %j, reused: %s", (key, reuse, taken, keys) => {
    const changed = changeLayoutKey(split, key, reuse, {});
    expect([changed.slot.layoutKey, keysOf(changed)]).toEqual([taken, keys]);
  });

  // "toolbar" is no entry and is refused only because of `otherKeys`. A tab container follows the
  // name from the split pane around it, or else the `sidebarName` of its own entry. The last row
  // expects the empty text, which means that the key is fine.
  test.each([
    [split, "", {}, /cannot be empty/],
    [split, "sidebar", {}, /already exists/],
    [{ ...split, otherKeys: ["toolbar"] }, "toolbar", {}, /already exists/],
    [tabs, "other", { sidebarName: "left" }, /parent sidebarName: left$/],
    [tabs, "other", {}, /the sidebarName: sidebar$/],
    [tabs, "sidebar", { sidebarName: "sidebar" }, /^$/],
  ])("checks a key %#", (state, key, place, message) =>
    expect(checkLayoutKey(state, key, place)).toMatch(message),
  );
});

// The first row can't go up nor the last one down, so these two keep the order.
test.each([
  ["up", 0, "abc"],
  ["up", 2, "acb"],
  ["down", 0, "bac"],
  ["down", 2, "abc"],
] as const)("moving %s the row %i", (operation, index, order) =>
  expect(editList([..."abc"], { operation, index }).join("")).toBe(order),
);

// `bold` is false but present, so it takes the value. `size` is new: it replaces `bold` and gets
// its default 0.152, not the 9 passed in. A property that the tool doesn't have gives back the
// same object.
test("a tool's property takes a value also when it is false, and another one starts at its default", () => {
  const tool = { tool: "text", props: { bold: false } };
  expect(editToolProp(tool, "bold", true).props).toEqual({ bold: true });
  expect(editToolProp(tool, "size", 9, "bold").props).toEqual({ size: 0.152 });
  expect(editToolProp(tool, "fill", "red")).toBe(tool);
});

test("export dialogs bring, rename and take their entries; their fields bring option lists", () => {
  // Choosing a dialog that is already listed logs a message, which would clutter the test output.
  vi.spyOn(console, "log").mockImplementation(() => {});
  const added = chooseExportDialog(
    readLayout({ exportDialogs: ["pdf"], pdfExport: { title: "Mine" } }),
    "tiff",
    0,
  );
  // "tiff" replaces "pdf" at position 0, so `pdfExport` becomes `tiffExport` with its title. The
  // defaults and the actions were missing and are added empty.
  expect(writeLayout(added)).toMatchObject({
    tiffExport: { title: "Mine" },
    tiffExportDefaults: {},
    pdfExportActions: [],
  });
  // The same object has to come back, not an equal one.
  expect(chooseExportDialog(added, "tiff", 1)).toBe(added);
  expect(keysOf(chooseExportDialog(added, "remove", 0))).toEqual(["pdfExportActions"]);
  expect(addExportOptionEntry([], "Layers")).toMatchObject([{ key: "layerOptions", options: { length: 3 } }]);
  // Banners don't fit into form columns, but a slot that holds them already must still offer its
  // current value.
  const offersBanners = (current: string) =>
    exportFormChoices(true, current, "FormColumns").some(({ value }) => value === "Banners");
  expect([offersBanners(""), offersBanners("Banners")]).toEqual([false, true]);
});

// "customButton" and the "download" action give no event, while "mine" and "mail" do. The tab
// container is its own first tab, so the search ends only if it remembers where it has been.
test("a layout's events are those of its own controls, panes and actions, also if its panes hold each other", () => {
  const button = (layoutKey: string) => ({ component: "CustomButton", layoutKey });
  const loop = { component: "TabContainer", layoutKey: "tabs" };
  expect(
    layoutEvents({
      topToolbar: "bar",
      bar: {
        left: [button("customButton"), button("mine")],
        right: [{ component: "CustomDropdown", layoutKey: "list" }],
      },
      container: loop,
      tabs: { tabs: [loop, { component: "CustomPane", props: { eventKey: "notes" } }] },
      pdfExportActions: [{ id: "download" }, { id: "mail" }],
    }),
  ).toEqual(["mineClick", "listSelect", "notesPaneLoaded", "exportSuccess-mail"]);
});
