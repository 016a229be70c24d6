/*
 * Describes the BPMN process modeler as data, from the header and icon font to the palette, start
 * model and plugins. The element class passes this object to its base class and to the page
 * namespace, so both work from the same settings.
 */
import { commonPlugins } from "#diagram/plugins";
import { bpmnGroupIcons, bpmnStencilSet, defaultWorkflow } from "#diagram/stencilsets";
import { commonConfig, createDiagramGlobal, type ModelerKind, workflowSeparators } from "#modelers/frame";
import { iconFonts } from "#modelers/icons";
import { Icon } from "#modelers/kit";
import {
  agentTaskService,
  formDataPlugin,
  propertyEditing,
  typedIds,
  workflowEditorVariant,
} from "#modelers/properties";
import icons from "./icons.ts?icon-font";

/**
 * The element's stylesheet builds its icon rules with this name and the same icons, so font and
 * rules have to agree on it.
 */
export const iconFamily = "qv-workflow-icons";

/**
 * Later spreads win: the entries after `commonConfig` override its defaults, and `propertyEditing`
 * comes after everything else.
 */
export const workflowKind: ModelerKind = {
  fonts: iconFonts(iconFamily, icons),
  header: (
    <>
      <Icon name="orvessa_wflogo" className="qvlogo" />
      <Icon name="orvessa_logo" className="logo" />
      <span className="primary-name">Workflow modeler</span>
    </>
  ),
  subject: "Process",
  xml: { language: "BPMN", importExtensions: ".bpmn,.bpmn2,.xml", exportSuffix: ".bpmn20.xml" },
  refusalTitle: "The input provided does not confirm to BPMN 2.0 specification",
  namespace: "WORKFLOW",
  errorEvent: "wfModelerErrorDialog",
  defaultConfig: {
    ...commonConfig,
    roleAssignmentType: "group",
    showAclDropdown: true,
    showFormsList: false,
    accessType: "userAccess",
  },
  stencilSet: bpmnStencilSet,
  groupIcons: bpmnGroupIcons,
  separators: workflowSeparators,
  defaultModel: defaultWorkflow,
  startModel: defaultWorkflow,
  modelData: {
    modelId: "1",
    name: "My Process",
    key: "MyProcess",
    description: "My Process",
    lastUpdatedBy: "workflow",
  },
  diagramGlobal: createDiagramGlobal(1600, 1050),
  keepsStructure: true,
  plugins: [...commonPlugins, formDataPlugin, typedIds, agentTaskService],
  ...propertyEditing(workflowEditorVariant),
};
