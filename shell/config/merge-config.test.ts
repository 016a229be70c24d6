import { describe, expect, it } from "vitest";
import { defaultConfig } from "./default-config.ts";
import { findInvalidValues, isConfiguration, mergeConfig } from "./merge-config.ts";

const text = (value: unknown) => JSON.stringify(value, null, 2);

describe("mergeConfig", () => {
  it("keeps what the document says and adds what it lacks", () => {
    const merged = mergeConfig({ library: {}, case: { allow_task_view: false, mine: 1 } }, defaultConfig);
    expect(merged.case).toEqual({ ...defaultConfig.case, allow_task_view: false, mine: 1 });
    expect(merged.admin.enabled).toBe(false);
  });

  it("leaves a complete document as it is, in its own order", () => {
    const { library, ...others } = structuredClone(defaultConfig);
    const document = {
      ...others,
      library: { ...library, tabs: library.tabs.toReversed(), custom_actions: [{ title: "Archive" }] },
      extra: { kept: true },
    };
    expect(text(mergeConfig(document, defaultConfig))).toBe(text(document));
  });

  it("knows tabs by name", () => {
    const own = [{ name: "view_compare", display: "Differences", id: 1, enabled: true, visible: true }];
    const { tabs } = mergeConfig({ view: { tabs: own } }, defaultConfig).view;
    expect(tabs.map(({ display, id }) => [display, id])).toEqual([
      ["Differences", 1],
      ["Viewer", 0],
    ]);
  });

  it("ignores values that would break a screen, and names them", () => {
    const document = {
      library: { tabs: "none", context_menu: [null, "risk"], custom_actions: [null, { title: {} }] },
      forms: { gridColumnCount: "6" },
      view: null,
      constructor: 5,
    };
    const merged = mergeConfig(document, defaultConfig);
    expect(merged.library).toEqual({ ...defaultConfig.library, context_menu: ["risk"] });
    expect(merged.view).toEqual(defaultConfig.view);
    expect(merged.forms.gridColumnCount).toBe("6");
    expect(findInvalidValues(document, defaultConfig)).toEqual([
      "library.tabs must be a list",
      "Each entry of library.context_menu must be a text",
      "Each entry of library.custom_actions must be a group of single values",
      "view must be a group of keys",
    ]);
    expect(mergeConfig([], defaultConfig)).toEqual(defaultConfig);
  });

  it("takes only documents with a library entry for configurations", () => {
    expect([{ library: {} }, { admin: {} }, null, [], "library"].map(isConfiguration)).toEqual([
      true,
      false,
      false,
      false,
      false,
    ]);
  });
});
