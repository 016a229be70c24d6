/*
 * Compares kindName with the stencil set's own titles, so a new stencil whose id doesn't yield its
 * title fails here until ownNames has it.
 */
import { expect, test } from "vitest";
import { bpmnStencilSet, textOf } from "#diagram/stencilsets";
import { kindName } from "./kind-name.ts";

test("an element without a name is called as in the modeler's palette", () => {
  const stencils = bpmnStencilSet.stencils.filter(({ id }) => id !== "BPMNDiagram");
  expect(stencils.map(({ id }) => kindName(id))).toEqual(stencils.map(({ title }) => textOf(title)));
});
