/*
 * Checks how a stencil set is read from JSON and then changed in place by extensions, using a
 * small host set plus one extra stencil per case. View files come from an in-memory table instead
 * of the network. A faulty view costs only its own stencil, whereas a faulty property definition
 * makes the whole read throw. The extension tests compare the offer, the property keys and the
 * rules before and after removal.
 */
import { afterEach, describe, expect, test, vi } from "vitest";
import { readStencilSet, type StencilSet } from "#diagram/core";
import type { StencilJson, StencilSetExtensionJson } from "#diagram/stencilsets";
import { hostStencilSet, svgView } from "#diagram/testing";

const box = (attributes = "") => svgView(`<g ${attributes}><rect x="0" y="0" width="40" height="20"/></g>`);
const tank = (more: Partial<StencilJson> = {}): StencilJson => ({
  type: "node",
  id: "Tank",
  title: "Tank",
  view: box(),
  ...more,
});
/**
 * Builds a new list with the stencil last, so the shared host set stays unchanged for the other
 * tests.
 */
const withStencil = (stencil: StencilJson) => ({
  ...hostStencilSet,
  stencils: [...hostStencilSet.stencils, stencil],
});
const offered = ({ stencils }: StencilSet) => stencils.map(({ idWithoutNs }) => idWithoutNs);

/**
 * Keys are full URLs: the view "tank.svg" is looked up as "/set/" + "view/" + "tank.svg".
 */
const files: Record<string, string> = { "/set/view/tank.svg": box(), "/set/view/page.svg": "<html/>" };
const source = {
  baseUrl: "/set/",
  fetchText(url: string) {
    const text = files[url];
    if (text === undefined) throw new Error("404");
    return text;
  },
};

// Without this, a silenced console method and its counted calls would carry over into the next
// test.
afterEach(() => vi.restoreAllMocks());

test("takes titles and groups in the editor's language, and views from files", () => {
  const { stencil } = readStencilSet(withStencil(tank({ view: "tank.svg" })), source);
  expect(stencil("Machine")).toMatchObject({ title: "Machine", groups: ["Equipment"] });
  expect(stencil("Tank")?.figure).toMatchObject({ size: { width: 40, height: 20 } });
});

// In the size case only the width conflicts: the minimum 50 exceeds the maximum 40, while 50 fits
// under 100 in height. Pipe does exist, but as an edge, so it can't lend its view to a node.
test.each([
  [{ view: "<div/>" }, "The response is not a valid SVG document."],
  [{ view: "page.svg" }, "The response is not a SVG document."],
  [{ view: "gone.svg" }, "Loading SVG document failed."],
  [{ view: box('ed:minimumSize="50 50" ed:maximumSize="40 100"') }, "The minimum size of Tank"],
  [{ type: "edge", view: svgView("") }, "Edge: No g element found."],
  [{ superId: "Pipe" }, "There is no node stencil Pipe."],
] as const)("a stencil with a faulty view is left out, and the others work: %j", (fault, problem) => {
  const logged = vi.spyOn(console, "error").mockImplementation(() => {});
  const set = readStencilSet(withStencil(tank(fault)), source);
  expect(offered(set)).toEqual(["Plant", "Site", "Machine", "Press", "Valve", "Pipe"]);
  expect(logged).toHaveBeenCalledExactlyOnceWith(expect.stringContaining(problem));
});

// Properties are read while the stencils are constructed, before any is stored, so the error
// leaves the constructor instead of being logged. The last case puts the fault one level deeper,
// in a column of a column.
test.each([
  [{ type: "string" }, "ComplexPropertyItem(construct): Name is not defined."],
  [{ name: "A" }, "ComplexPropertyItem(construct): Type is not defined."],
  [{ name: "A", type: "Choice" }, "No property items defined."],
  [
    { name: "A", type: "complex", complexItems: [{ name: "B", type: "choice", items: [{}] }] },
    "Value is not defined.",
  ],
])("a faulty column refuses the set: %j", (column, problem) => {
  const properties = [{ id: "rows", type: "Complex", complexItems: [{ id: "a", ...column }] }];
  expect(() => readStencilSet(withStencil(tank({ properties } as Partial<StencilJson>)))).toThrow(problem);
});

test("a set may be empty", () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  expect(readStencilSet({ namespace: "n", stencils: [] })).toMatchObject({ stencils: [], root: undefined });
});

describe("an extension", () => {
  // `extends` has no "#" here; the set appends it before comparing it with its own namespace.
  const extension: StencilSetExtensionJson = {
    namespace: "http://example.com/tanks#",
    extends: "http://example.com/plant",
    stencils: [tank({ roles: ["Store"] })],
    properties: [{ roles: ["Store", "Machine"], properties: [{ id: "Volume", value: 5 }] }],
    removeproperties: [{ stencil: "Machine", properties: ["extended"] }],
    removestencils: ["Machine"],
    rules: { containmentRules: [{ role: "Plant", contains: ["Store"] }] },
  };
  const keys = (set: StencilSet, id: string) => [...(set.stencil(id)?.defaults.keys() ?? [])];

  test("adds and removes stencils, properties and rules, until it is removed", () => {
    files["/tanks.json"] = JSON.stringify(extension);
    const set = readStencilSet(hostStencilSet, source);
    // Fills the caches, which must not outlive the change.
    void [set.rules, keys(set, "Machine")];
    set.addExtension("/tanks.json");
    // Both are held now, because the set can no longer look up Tank once the extension is removed.
    const [plant, added] = [set.root, set.stencil("Tank")];
    expect(offered(set)).toEqual(["Plant", "Site", "Press", "Valve", "Pipe", "Tank"]);
    // Six stencils were defined before it, so it gets 6 + 1. Taking Machine off the offer doesn't
    // lower that.
    expect(added?.position).toBe(7);
    expect(keys(set, "Tank")).toEqual(["diagram-volume"]);
    // Machine is off the offer but can still be found by id, so existing models keep working.
    expect(keys(set, "Machine")).toEqual(["diagram-name", "acme-plant-serial", "diagram-volume"]);
    const placeable = plant && set.stencilsUnder(plant).map(({ idWithoutNs }) => idWithoutNs);
    expect(placeable).toEqual(["Press", "Valve", "Tank", "Pipe"]);

    set.removeExtension(extension.namespace);
    // Machine was deleted from the offer and is inserted again, so it comes after Pipe.
    expect(offered(set)).toEqual(["Plant", "Site", "Press", "Valve", "Pipe", "Machine"]);
    expect(keys(set, "Machine")).toEqual(["diagram-name", "acme-plant-serial", "diagram-extended"]);
    expect(plant && added && set.rules.canContain(plant, added)).toBe(false);
  });

  test("that is of another set, missing or no JSON changes nothing", () => {
    const logged = vi.spyOn(console, "debug").mockImplementation(() => {});
    const set = readStencilSet(hostStencilSet, source);
    // A foreign extension returns early without an error; the next two throw inside and are
    // caught.
    set.addExtensionDirectly(JSON.stringify({ ...extension, extends: "http://other#" }));
    set.addExtension("/gone.json");
    set.addExtensionDirectly("{");
    expect([set.extensions.size, set.stencils.length]).toEqual([0, 6]);
    expect(logged).not.toHaveBeenCalled();
  });
});
