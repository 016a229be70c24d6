/*
 * Supplies what a modeler starts from when the host brings nothing of its own: a configuration, an
 * empty diagram and a sample decision table as XML. `DrdEditor` takes the diagram when the host
 * has no model, and also for the rest of a model that the host has cleared during editing. The
 * module keeps no state, and `section` builds the three nodes that decisions are later placed in.
 */
import type { DrdModelerConfig } from "./configuration.ts";
import { type DrdJson, type DrdNode, sections } from "./model/drd-json.ts";

const defaultNamespace = "urn:lumetry:decisions";

/** Each call gives new objects. */
export const DefaultDrdModel = {
  // A host that wants to change one setting can spread this result and add its own, as the import
  // test does with `validationURL`.
  getConfiguration: (): DrdModelerConfig => ({
    showSidePanels: false,
    showBanner: false,
    defaultNamespace,
    toolbar: true,
    toolbarItems: { showExport: true, showImport: true, showValidate: true, showHelp: true },
    modelProperties: {
      showName: true,
      showKey: false,
      showCategory: true,
      showNamespace: true,
      showNamespaceAsDropdown: false,
      showDescription: true,
      showDecision: true,
      showDecisionAsDropdown: false,
    },
    conversionURL: () => "/decision/v1/decision-models/conversion",
    beforeConversionRequest: () => ({}),
  }),

  getdefaultModel: (): DrdJson => ({
    id: "",
    version: 1,
    width: 957,
    height: 698,
    position: { x: 0, y: 0 },
    drd: {
      nodes: [section("expanded", 0, 300), section("output", 0, 150), section("encapsulated", 150, 150)],
      edges: [],
    },
    name: "",
    key: "",
    category: null,
    namespace: "",
    description: "",
  }),

  /** A sample decision table in DMN 1.2. */
  getDefaultXML: (): string => `<?xml version="1.0" encoding="UTF-8"?>
<definitions xmlns="http://www.omg.org/spec/DMN/20180521/MODEL/" id="definition_${sampleId}" name="SampleDiscountTable" namespace="${defaultNamespace}">
  <decision id="SampleDiscountTable" name="SampleDiscountTable">
    <decisionTable id="decisionTable_${sampleId}" hitPolicy="COLLECT" aggregation="COUNT">
      <input label="Category">
        <inputExpression id="inputExpression_inputExpression_1" typeRef="string"><text>Category</text></inputExpression>
      </input>
      <output id="outputExpression_outputExpression_2" label="Discount" name="Discount" typeRef="number"/>
${sampleRule(1, '== "silver"', 10)}
${sampleRule(2, '"silver"', 15)}
${sampleRule(3, '"gold"', 20)}
    </decisionTable>
  </decision>
</definitions>
`,
};

/**
 * Builds one of the three fixed nodes. The frame spans y 0 to 300, the output section 0 to 150 and
 * the lower one 150 to 300, so the two fill the frame without a gap.
 */
function section(kind: keyof typeof sections, y: number, height: number): DrdNode {
  const { id, stencil, className } = sections[kind];
  const size = { width: 480, height };
  return {
    id,
    type: "parent",
    data: { label: "", id, selected: false, ...size },
    position: { x: 0, y },
    className,
    ...size,
    stencil: { id: stencil },
    draggable: kind === "expanded",
    selectable: true,
    style: size,
  };
}

const sampleId = "5b1f6c20-8d3e-11ef-9a47-0242ac120002";

/**
 * CDATA lets a test such as `== "silver"` stand unescaped, as long as it doesn't contain the
 * closing `]]>`. The number keeps the entry ids of the rules apart.
 */
const sampleRule = (number: number, test: string, discount: number) => `      <rule>
        <inputEntry id="inputEntry_inputExpression_1_${number}"><text><![CDATA[${test}]]></text></inputEntry>
        <outputEntry id="outputEntry_outputExpression_2_${number}"><text><![CDATA[${discount}]]></text></outputEntry>
      </rule>`;
