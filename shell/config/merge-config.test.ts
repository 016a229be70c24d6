/*
 * Checks how documents are merged with the defaults, which messages their unusable values give,
 * and what counts as a configuration. The expectations build on the real defaults, so a change
 * there can reach them. The merge and the search for invalid values walk a document separately;
 * several cases therefore run both on the same one, to hold them to the same verdict.
 */
import { describe, expect, it } from "vitest";
import { defaultConfig } from "./default-config.ts";
import { findInvalidValues, isConfiguration, mergeConfig } from "./merge-config.ts";

/**
 * Compares as text because toEqual ignores the order of keys.
 */
const text = (value: unknown) => JSON.stringify(value, null, 2);

describe("mergeConfig", () => {
  it("keeps what the document says and adds what it lacks", () => {
    const merged = mergeConfig({ library: {}, case: { allow_task_view: false, mine: 1 } }, defaultConfig);
    expect(merged.case).toEqual({ ...defaultConfig.case, allow_task_view: false, mine: 1 });
    // Admin is the one perspective that is off by default, so false shows that the missing entry
    // came from the defaults.
    expect(merged.admin.enabled).toBe(false);
  });

  it("leaves a complete document as it is, in its own order", () => {
    // Library moves from first place to last and its tabs are reversed; a merge that followed the
    // order of the defaults would fail here.
    const { library, ...others } = structuredClone(defaultConfig);
    const document = {
      ...others,
      library: { ...library, tabs: library.tabs.toReversed(), custom_actions: [{ title: "Archive" }] },
      extra: { kept: true },
    };
    expect(text(mergeConfig(document, defaultConfig))).toBe(text(document));
  });

  it("knows tabs by name", () => {
    // The document lists only the second default tab. It keeps its place and its own caption, and
    // the missing Viewer is appended after it with id 0.
    const own = [{ name: "view_compare", display: "Differences", id: 1, enabled: true, visible: true }];
    const { tabs } = mergeConfig({ view: { tabs: own } }, defaultConfig).view;
    expect(tabs.map(({ display, id }) => [display, id])).toEqual([
      ["Differences", 1],
      ["Viewer", 0],
    ]);
  });

  it("ignores values that would break a screen, and names them", () => {
    // The key constructor is inherited by every object. It must count as unknown to the defaults,
    // so it is kept and gives no message.
    const document = {
      library: { tabs: "none", context_menu: [null, "risk"], custom_actions: [null, { title: {} }] },
      forms: { gridColumnCount: "6" },
      view: null,
      constructor: 5,
    };
    const merged = mergeConfig(document, defaultConfig);
    expect(merged.library).toEqual({ ...defaultConfig.library, context_menu: ["risk"] });
    expect(merged.view).toEqual(defaultConfig.view);
    // Numbers written as text are accepted but not converted.
    expect(merged.forms.gridColumnCount).toBe("6");
    // A list gives one message however many of its entries are refused: custom_actions has two.
    expect(findInvalidValues(document, defaultConfig)).toEqual([
      "library.tabs must be a list",
      "Each entry of library.context_menu must be a text",
      "Each entry of library.custom_actions must be a group of single values",
      "view must be a group of keys",
    ]);
    expect(mergeConfig([], defaultConfig)).toEqual(defaultConfig);
  });

  it("ignores values of another type than the default's, and names them", () => {
    // An empty text would convert to 0 and pass the limit of split_from_size, so it must already
    // fail as not numeric. For reject_action it is an ordinary text and stays.
    const document = {
      library: { split_from_size: "", viewer_tag_name: 5, custom_actions: [{ title: "Archive" }] },
      process: { allow_process_model_save: "false", approve_action: true, reject_action: "" },
      capture: { widget_events: [{ name: "getPages", enabled: "false" }] },
      view: {
        enabled: "false",
        tabs: [
          { name: "view_compare", display: null, enabled: 0, visible: false },
          { name: "view_viewer", display: "" },
        ],
      },
    };
    const merged = mergeConfig(document, defaultConfig);
    // Only the unusable values inside an entry are replaced: view_compare gets its caption and
    // enabled back but stays hidden.
    expect(merged).toEqual({
      ...defaultConfig,
      library: { ...defaultConfig.library, custom_actions: [{ title: "Archive" }] },
      process: { ...defaultConfig.process, reject_action: "" },
      capture: { ...defaultConfig.capture, widget_events: [{ name: "getPages", enabled: true }] },
      view: {
        ...defaultConfig.view,
        tabs: [{ ...defaultConfig.view.tabs[1], visible: false }, defaultConfig.view.tabs[0]],
      },
    });
    expect(findInvalidValues(document, defaultConfig)).toEqual([
      "library.split_from_size must be a number",
      "library.viewer_tag_name must be a text",
      "process.allow_process_model_save must be true or false",
      "process.approve_action must be a text",
      "capture.widget_events.getPages.enabled must be true or false",
      "view.enabled must be true or false",
      "view.tabs.view_compare.display must be a text",
      "view.tabs.view_compare.enabled must be true or false",
      "view.tabs.view_viewer.display must be a text that isn't empty",
    ]);
    // A base can itself be the result of a merge. Its "6" accepts the number 5, and its null
    // accepts any single value.
    const base = mergeConfig({ forms: { gridColumnCount: "6" }, note: null }, defaultConfig);
    expect(findInvalidValues({ forms: { gridColumnCount: 5 }, note: "kept" }, base)).toEqual([]);
  });

  it.each([
    ["forms", "gridColumnCount", [1, "8"], [0, 9, 2.5, "50"]],
    ["forms", "formColumnCount", [8], [-3]],
    ["library", "split_from_size", [0, 5], [-5]],
    ["library", "viewer_markup_id", ["", "blobId"], ["banana"]],
  ] as const)("holds %s.%s to its limits", (perspective, key, possible, impossible) => {
    // Pairs the merged value with the number of messages. For gridColumnCount, "8" gives "8" and
    // 0, while 9 gives the default 4 and 1.
    const merge = (value: unknown) => {
      const document = { [perspective]: { [key]: value } };
      const merged: Record<string, unknown> = { ...mergeConfig(document, defaultConfig)[perspective] };
      return [merged[key], findInvalidValues(document, defaultConfig).length];
    };
    const usual: Record<string, unknown> = { ...defaultConfig[perspective] };
    expect(possible.map(merge)).toEqual(possible.map((value) => [value, 0]));
    expect(impossible.map(merge)).toEqual(impossible.map(() => [usual[key], 1]));
  });

  it("takes only documents with a library entry for configurations", () => {
    // An empty library entry is enough; the other keys don't matter.
    expect([{ library: {} }, { admin: {} }, null, [], "library"].map(isConfiguration)).toEqual([
      true,
      false,
      false,
      false,
      false,
    ]);
  });
});
