/*
 * Describes the BPMN process modeler as data: its wording, file formats, palette, default model,
 * canvas size and plugins, assembled from parts shared with other modelers.
 */
import { commonPlugins } from "#diagram/plugins";
import { bpmnGroupIcons, bpmnStencilSet, defaultWorkflow } from "#diagram/stencilsets";
import { commonConfig, type ModelerKind } from "#modelers/frame";
import {
  agentTaskService,
  formDataPlugin,
  propertyEditing,
  workflowEditorVariant,
} from "#modelers/properties";

/**
 * Order matters in the spreads: the entries after `commonConfig` override its defaults, and what
 * `propertyEditing` returns comes last, so it would win over a key of the same name above.
 */
export const workflowKind: ModelerKind = {
  title: "Workflow modeler",
  subject: "Process",
  xml: { language: "BPMN", importExtensions: ".bpmn,.xml", exportSuffix: ".bpmn20.xml" },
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
  defaultModel: defaultWorkflow,
  canvasSize: { width: 1600, height: 1050 },
  keepsStructure: true,
  plugins: [...commonPlugins, formDataPlugin, agentTaskService],
  ...propertyEditing(workflowEditorVariant),
};
