/*
 * Compares the table with the modeler's stencil set, by id and by edge or node.
 */
import { expect, test } from "vitest";
import { bpmnStencilSet } from "#diagram/stencilsets";
import { rootStencil, stencilNamespace, stencils } from "./stencils.ts";

test("every shape of the modeler has its place in BPMN", () => {
  const known = bpmnStencilSet.stencils.map(({ id, type }) => `${id} ${type}`);
  const ours = [...stencils].map(([id, { group }]) => `${id} ${group === "edge" ? "edge" : "node"}`);
  // The root is added here because the table leaves it out.
  expect([`${rootStencil} node`, ...ours].sort()).toEqual(known.sort());
  expect(stencilNamespace).toBe(bpmnStencilSet.namespace);
});
