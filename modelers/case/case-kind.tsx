/*
 * Describes the case modeler as data for the shared modeler frame: its fonts, header, stencils,
 * models, file formats and plugins. Nothing runs here beyond building that one object. What sets
 * cases apart from other diagrams comes in through the CMMN stencil set, the rule for standard
 * events and the case variant of the property editor.
 */
import extendedInter from "@fontsource-variable/inter/files/inter-latin-ext-wght-normal.woff2?url";
import inter from "@fontsource-variable/inter/files/inter-latin-wght-normal.woff2?url";
import { commonPlugins } from "#diagram/plugins";
import { cmmnGroupIcons, cmmnStencilSet, defaultCase, startCase } from "#diagram/stencilsets";
import { caseSeparators, commonConfig, createDiagramGlobal, type ModelerKind } from "#modelers/frame";
import { iconFonts } from "#modelers/icons";
import { extendedLatin, Icon } from "#modelers/kit";
import { caseEditorVariant, formDataPlugin, propertyEditing, typedIds } from "#modelers/properties";
import icons from "./icons.ts?icon-font";
import { standardEvents } from "./standard-events.ts";

/**
 * The fonts built from the icon module are registered under this family, so styles that show these
 * icons must name the same one.
 */
export const iconFamily = "qv-case-icons";

/**
 * Order matters where objects are spread: `showBasic` and `showAdvanced` override the common
 * configuration, and members from `propertyEditing` would replace any of the same name above them.
 * The second Inter face has a range, so the browser uses it just for characters within that range.
 * The bounds in `modelData` come from the default case, which keeps the two in agreement.
 */
export const caseKind: ModelerKind = {
  fonts: [
    { family: "Inter", url: inter, weight: "100 900" },
    { family: "Inter", url: extendedInter, weight: "100 900", range: extendedLatin },
    ...iconFonts(iconFamily, icons),
  ],
  header: (
    <div className="logo-content">
      <Icon name="orvessa_logo" className="logo" />
      <span className="primary-name">Workflow Service</span>
      <span className="secondary-name">CMMN</span>
    </div>
  ),
  subject: "Case",
  xml: { language: "CMMN", importExtensions: ".cmmn,.xml", exportSuffix: ".bpmn20.xml" },
  refusalTitle: "The input provided does not confirm to BPMN 2.0 specification",
  namespace: "CASE",
  errorEvent: "caseModelerErrorDialog",
  defaultConfig: { ...commonConfig, showBasic: false, showAdvanced: false },
  stencilSet: cmmnStencilSet,
  groupIcons: cmmnGroupIcons,
  separators: caseSeparators,
  defaultModel: defaultCase,
  startModel: startCase,
  modelData: {
    modelId: "1",
    name: "My Case",
    key: "MyCase",
    description: "My Case",
    lastUpdated: "2024-01-10T09:54:13.778+0000",
    lastUpdatedBy: "case",
    bounds: defaultCase.bounds,
  },
  diagramGlobal: createDiagramGlobal(1200, 670),
  keepsStructure: false,
  plugins: [...commonPlugins, standardEvents, formDataPlugin, typedIds],
  ...propertyEditing(caseEditorVariant),
};
