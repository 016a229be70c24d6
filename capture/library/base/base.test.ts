import { afterEach, describe, expect, test, vi } from "vitest";
import { PageRectangle } from "../model/page-rectangle.ts";
import { ZRConfig } from "./config.ts";
import { CultureResolver } from "./culture-resolver.ts";
import { assignFromJson, copyToJson, deepEquals } from "./json.ts";
import { LanguageService } from "./language-service.ts";
import { NotifyingObject } from "./notifications.ts";
import { perfStat, perfStats } from "./perf-stat.ts";
import { ZRError } from "./zr-error.ts";

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
  CultureResolver._resetLocale();
  for (const key of Object.keys(ZRConfig)) delete ZRConfig[key];
});

test("an error prints its whole chain", () => {
  const error = new ZRError(new ZRError(new Error("c"), "b"), "a", "Outer");
  expect([error.name, `${error}`]).toEqual(["Outer", "a -> b -> c"]);
});

test("deep equality ignores private keys, compares dates by time, and survives a cycle", () => {
  const cyclic = () => {
    const node: Record<string, unknown> = {};
    return Object.assign(node, { node });
  };
  expect(deepEquals({ a: [1, new Date(5)], _b: 1 }, { a: [1, new Date(5)] })).toBe(true);
  for (const [a, b] of [
    [new Date(5), new Date(6)],
    [[1], [1, 2]],
    [{ a: 1 }, { a: 1, b: 2 }],
    [cyclic(), cyclic()],
  ])
    expect(deepEquals(a, b)).toBe(false);
});

test("JSON is read in place, and only into public properties that can be written", () => {
  class Entity {
    at = new Date(0);
    box = new PageRectangle();
    _stored = 0;
    get size() {
      return this._stored;
    }
    set size(size) {
      this._stored = size;
    }
    get fixed() {
      return 1;
    }
  }
  const entity = new Entity();
  const { box } = entity;
  assignFromJson(
    { at: "2024-03-01T10:00:00", box: { width: 4 }, size: 2, _stored: 9, fixed: 9, other: 9 },
    entity,
  );
  expect(copyToJson(entity, {})).toEqual({
    at: "2024-03-01T10:00:00.000Z",
    box: { left: 0, top: 0, width: 4, height: 0 },
    size: 2,
  });
  expect(entity.box).toBe(box);
  expect(assignFromJson({ at: "2024-03-01T10:00:00+02" }, entity).at.getUTCHours()).toBe(8);
});

test("a bulk update merges the changes of each property, also when it fails", () => {
  const object = new NotifyingObject();
  const emitted: string[][] = [];
  object.observable.subscribe(({ notifications }) =>
    emitted.push(
      notifications.map(({ property, oldValue, newValue }) => `${property} ${oldValue}-${newValue}`),
    ),
  );
  const update = () => {
    object.notify("x", 1, 2);
    object.notify("y", 5, 6);
    object.notify("x", 2, 3);
    throw new Error("failed");
  };
  expect(() => object.bulkUpdate(update)).toThrow("failed");
  object.notify("x", 3, 4);
  expect(emitted).toEqual([["x 1-3", "y 5-6"], ["x 3-4"]]);
});

test("a timed method is measured until its promise settles", async () => {
  let now = 0;
  vi.spyOn(performance, "now").mockImplementation(() => now);
  const perf = vi.fn();
  ZRConfig.log = { perf };
  const timed = perfStat("load")(async function load(duration: number) {
    await Promise.resolve();
    now += duration;
    if (duration > 10) throw new Error("late");
  });
  await timed(10);
  await expect(timed(20)).rejects.toThrow("late");
  expect({ ...perfStats.get("load") }).toEqual({
    count: 2,
    total: 30,
    avg: 15,
    low: 10,
    high: 20,
    last: 20,
    std: Math.sqrt(12.5),
  });
  expect(perf).toHaveBeenLastCalledWith("END(load)", "load");
});

describe("languages", () => {
  test.each([
    ["?culture=de-CH", ["en-US", "fr"], "de-CH de en-US en fr"],
    ["", ["ja", "zh-Hant-TW"], "ja-JP ja zh-Hant-TW zh-Hant zh"],
  ])("are listed with their shorter forms: %s %s", (query, languages, expected) => {
    vi.stubGlobal("location", { href: `http://localhost/${query}` });
    vi.stubGlobal("navigator", { languages });
    expect(CultureResolver.getBrowserLanguages().join(" ")).toBe(expected);
    expect(CultureResolver.currentCulture).toBe(expected.split(" ")[0]);
  });

  test("a missing text and a missing pack fall back to English", async () => {
    vi.stubGlobal("navigator", { languages: [] });
    vi.stubGlobal("fetch", async (url: string) =>
      url === "/packs/zrlib.he.json"
        ? Response.json({ validation: { range: "{1}←{0}" } })
        : new Response("", { status: 404 }),
    );
    Object.assign(ZRConfig, { langPackLocUrl: "/packs/", langPackDef: { zrlib: ["he", "de"] } });
    const language = new LanguageService();
    const read = () => [
      language.get("zrlib:validation.range", 1, 2),
      language.get("zrlib:toolbar.button.more"),
      language.isRtl,
    ];
    await language.init("zrlib", { culture: "he-IL" });
    expect(read()).toEqual(["2←1", "More", true]);
    for (const culture of ["da", "de"]) {
      expect(await language.init("zrlib", { culture })).toBe(true);
      expect(read()).toEqual(["Enter a value from 1 to 2.", "More", false]);
    }
    expect(await language.init("unknown")).toBe(false);
  });

  test("a pack brings its own languages", async () => {
    ZRConfig.langPackDef = { zrlib: ["de"] };
    const language = new LanguageService();
    for (const [culture, text] of [
      ["de-CH", "Mehr"],
      ["fr-FR", "More"],
    ] as const) {
      await language.init("zrlib", { culture });
      expect(language.get("zrlib:toolbar.button.more")).toBe(text);
    }
  });
});
