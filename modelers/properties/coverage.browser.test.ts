import { expect, test } from "vitest";
import { bpmnStencilSet, cmmnStencilSet, type StencilSetJson } from "#diagram/stencilsets";
import { caseEditorVariant, propertyEditing, workflowEditorVariant } from "./index.ts";
import { popupsOf } from "./popups.ts";
import { summaries } from "./summaries.ts";
import { field, mountModelerForEachTest, ofShape, open, select, shape } from "./testing/modeler-page.ts";

mountModelerForEachTest();

/** Types that structure the panel and hold no value. */
const layoutTypes = ["groupheader", "seperatorheader", "tabgroupheader", "mandatoryinfo"];

const propertiesOf = ({ stencils, propertyPackages = [] }: StencilSetJson) =>
  [...stencils, ...propertyPackages].flatMap(({ properties = [] }) => properties);

test.for([
  { set: bpmnStencilSet, variant: workflowEditorVariant },
  { set: cmmnStencilSet, variant: caseEditorVariant },
])("every property of $set.title has exactly one editor", ({ set, variant }) => {
  const types = new Set(propertiesOf(set).map(({ type = "" }) => type));
  const { propertyEditors } = propertyEditing(variant);
  const countEditors = (type: string) => propertyEditors.filter((editor) => editor.type === type).length;
  expect(types.size).toBeGreaterThan(layoutTypes.length);
  expect([...types].filter((type) => !layoutTypes.includes(type) && countEditors(type) !== 1)).toEqual([]);
  const popupTypes = popupsOf(variant).map(({ type }) => type);
  expect(popupTypes.sort()).toEqual(Object.keys(summaries(variant)).sort());
});

test("a property that can't be edited says why, and keeps its value", async () => {
  const customPaletteJSON = structuredClone(bpmnStencilSet);
  for (const property of propertiesOf(customPaletteJSON)) {
    if (property.id === "agentinputmapping") property.type = "route-plan";
    if (property.id === "responsevariablename") property.readonly = true;
  }
  const properties = { agentinputmapping: { stops: [1, 2] }, responsevariablename: "route" };
  await open({ childShapes: [shape("agent", "agentTask", 100, properties)] }, { customPaletteJSON });
  await select("agent");
  expect(field("agentinputmapping", ".field-note").textContent).toBe(
    'Read-only: there is no editor for the type "route-plan".',
  );
  expect(field("responsevariablename", ".field-note").textContent).toBe(
    "Read-only: the palette doesn't allow changes.",
  );
  expect(ofShape("agent")).toMatchObject(properties);
});
