/*
 * Checks the case stencil set once `readStencilSet` has turned its description into one that
 * answers questions. The tests share the single `stencilSet` read at load: some ask its rules
 * about joins and containment, one compares property titles, and the last opens the default models
 * in a diagram and compares what comes out with what went in.
 */
import { assert, expect, test } from "vitest";
import { readStencilSet } from "#diagram/core";
import { diagramOf } from "#diagram/testing";
import { textOf } from "../texts.ts";
import { cmmnStencilSet } from "./cmmn.ts";
import { defaultCase, newCase, startCase } from "./default-models.ts";

const stencilSet = readStencilSet(cmmnStencilSet);
const { rules } = stencilSet;
/**
 * Fails on the spot with the id, so a misspelt name in a test can't reach the rules as undefined.
 */
const stencil = (id: string) => stencilSet.stencil(id) ?? assert.fail(`No stencil ${id}`);

// In the rows that start with a criterion, the criterion is both edge and target, and the source
// is the host whose border it would sit on. A UserEventListener is refused there because the host
// roles leave listeners out.
test.each([
  ["Association", "UserTask", "EntryCriterion", true],
  ["Association", "TimerEventListener", "ExitCriterion", true],
  ["Association", "ExitCriterion", "EntryCriterion", true],
  ["Association", "TextAnnotation", "CasePlanModel", true],
  ["Association", "UserTask", "Milestone", false],
  ["Association", "EntryCriterion", "EntryCriterion", false],
  ["Association", "CasePlanModel", "ExitCriterion", false],
  ["EntryCriterion", "Milestone", "EntryCriterion", true],
  ["EntryCriterion", "CasePlanModel", "EntryCriterion", false],
  ["EntryCriterion", "UserEventListener", "EntryCriterion", false],
  ["ExitCriterion", "CasePlanModel", "ExitCriterion", true],
  ["ExitCriterion", "Milestone", "ExitCriterion", false],
])("%s joins %s and %s: %s", (edge, source, target, isAllowed) => {
  expect(rules.canConnect({ edge: stencil(edge), source: stencil(source), target: stencil(target) })).toBe(
    isAllowed,
  );
});

test("plan items lie in the one plan model, and criteria only on borders", () => {
  const { canvas } = diagramOf(startCase, stencilSet);
  // The canvas of the start model already holds its one plan model, so even CasePlanModel is
  // refused here, by the cardinality rule. The other two fail on containment.
  expect(
    ["CasePlanModel", "UserTask", "Stage"].filter((id) => rules.canContain(canvas, stencil(id))),
  ).toEqual([]);
  expect(rules.canContain(stencil("Stage"), stencil("Stage"))).toBe(true);
  expect(rules.canContain(stencil("Stage"), stencil("EntryCriterion"))).toBe(false);
});

test("no element shows two properties of the same name", () => {
  for (const { idWithoutNs, properties } of stencilSet.stencils) {
    // An invisible property yields false instead of a title, and the filter below drops it, so
    // hidden twins don't count as a clash.
    const titles = Array.from(properties.values(), ({ title, visible }) => visible && textOf(title));
    const shown = titles.filter(Boolean);
    // A Set keeps the first of equal titles in their order, so a repeated title makes the left
    // list shorter. The id is the message that tells which stencil failed.
    expect([...new Set(shown)], idWithoutNs).toEqual(shown);
  }
});

test.each([startCase, defaultCase, newCase("claim", "Claim", "claims").model])(
  "default model %# opens without loss",
  (model) => {
    const diagram = diagramOf(model, stencilSet);
    // Further keys in the output are tolerated, but a changed or lost value of the model is not.
    expect(diagram.toJson()).toMatchObject({ properties: model.properties, childShapes: model.childShapes });
    const shapes = [diagram.canvas, ...diagram.canvas.getChildShapes(true)];
    expect(shapes.flatMap(({ hiddenProperties }) => [...hiddenProperties.keys()])).toEqual([]);
  },
);
