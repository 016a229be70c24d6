/*
 * Runs the same cases over the BPMN and the CMMN stencil set, comparing the plain JSON of each
 * with what readStencilSet makes of it. The set is read once per suite, outside the cases, and the
 * cases share the result. Some of them walk the JSON to check what its entries name; others look
 * at the figures and properties that were read from it.
 */
import { assert, describe, expect, it } from "vitest";
import { readStencilSet } from "#diagram/core";
import "#diagram/testing";
import { bpmnGroupIcons, bpmnStencilSet, cmmnGroupIcons, cmmnStencilSet, icons, textOf } from "./index.ts";

describe.each([
  { json: bpmnStencilSet, groupIcons: bpmnGroupIcons },
  { json: cmmnStencilSet, groupIcons: cmmnGroupIcons },
])("$json.title", ({ json, groupIcons }) => {
  const { stencils, stencil: find } = readStencilSet(json);
  const stencil = (id: string) => find(id) ?? assert.fail(`No stencil ${id}`);
  const propertiesOf = (id: string) => Array.from(stencil(id).properties.values(), (property) => property.id);

  it("is plain data, served as JSON without loss", () => {
    expect(JSON.parse(JSON.stringify(json))).toEqual(json);
  });

  it("refers to packages, icons, groups and texts that exist", () => {
    const packages = json.propertyPackages?.map(({ name }) => name);
    for (const { id, propertyPackages = [], hiddenPropertyPackages = [] } of json.stencils) {
      // The count below relies on one property per package, hidden ones included: two shown
      // packages and a hidden one give three names, so the stencil must have three properties.
      const names = [...propertyPackages, ...hiddenPropertyPackages];
      expect(packages).toEqual(expect.arrayContaining(names));
      // None replaces another one with the same id.
      expect(propertiesOf(id)).toHaveLength(names.length);
    }
    for (const { title, icon, groups, properties } of stencils) {
      expect(icons).toHaveProperty(icon ?? "");
      expect(Object.keys(groupIcons)).toEqual(expect.arrayContaining([...groups]));
      for (const key of [title, ...Array.from(properties.values(), (property) => property.title)]) {
        // textOf hands back the key itself when it has no text, so an equal result means a missing
        // translation.
        expect(textOf(key)).not.toBe(key);
      }
    }
  });

  it("has rules for roles that stencils play", () => {
    const played = json.stencils.flatMap(({ id, roles = [] }) => [id, ...roles]);
    // Searching the serialized rules finds names at any depth. A single name lands in the first
    // group; a list such as "contains":["A","B"] lands in the second and is split into A and B.
    const named = JSON.stringify(json.rules).matchAll(
      /"(?:role|edgeRole|from|within|across)":"(.+?)"|"(?:to|contains|baseMorphs)":\[(.*?)\]/g,
    );
    const names = Array.from(
      named,
      ([, one, many]) => (one ? [one] : (many ?? "").match(/\w+/g)) ?? [],
    ).flat();
    // Without this, a pattern that no longer matches would give an empty list and the next check
    // would pass.
    expect(names.length).toBeGreaterThan(20);
    expect(names.filter((name) => !played.includes(name))).toEqual([]);
  });

  /** Marks that the editor shows by fixed names, whatever the reference says. */
  const marksOf: Record<string, string[]> = {
    multiinstance: ["parallel", "sequential"],
    "category-option": ["fileTask", "folderTask"],
  };
  const idsIn = (view: string) => Array.from(view.matchAll(/ id="(.*?)"/g), ([, id]) => id);

  it.each(json.stencils)("$id shows its properties", ({ id, view, mayBeRoot }) => {
    if (mayBeRoot) return;
    const ids = idsIn(view);
    expect(new Set(ids).size).toBe(ids.length);
    const shown = Array.from(stencil(id).properties.values(), ({ refToView, items }) => [
      ...refToView.flatMap((reference) => marksOf[reference] ?? reference),
      ...items.flatMap((item) => item.refToView),
    ]).flat();
    // Only a human task has another icon while it doesn't block.
    const needed = shown.filter((mark) => mark !== "nonblocking" || id === "UserTask");
    expect(ids).toEqual(expect.arrayContaining(needed));
    for (const label of stencil(id).figure.labels) {
      expect(shown).toContain(label.id);
      if (label.fit) expect(ids).toContain(label.fit);
    }
  });

  it("keeps nodes inside their outline", () => {
    for (const { idWithoutNs, figure } of stencils.filter(({ mayBeRoot }) => !mayBeRoot)) {
      if (figure.kind !== "node") continue;
      const outline = figure.parts.find(({ id }) => id === "bg_frame");
      // A node without a bg_frame gives undefined and fails here too.
      if (idWithoutNs !== "Group") expect(outline?.box, idWithoutNs).toMatchObject(figure.size);
      expect(figure.magnets.length, idWithoutNs).toBeGreaterThan(0);
      // Holds both ways: names that start with Boundary or end in Criterion need a docker, and
      // other nodes must have none.
      expect(figure.docker !== undefined, idWithoutNs).toBe(/^Boundary|Criterion$/.test(idWithoutNs));
    }
  });

  it("leaves the keys free that models use for the shape itself", () => {
    const reserved = "type bounds parent target docker dockers outgoing incoming".split(" ");
    expect(
      stencils.flatMap(({ idWithoutNs }) => propertiesOf(idWithoutNs)).filter((id) => reserved.includes(id)),
    ).toEqual([]);
  });
});
