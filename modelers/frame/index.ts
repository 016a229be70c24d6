export { createDiagramGlobal } from "./diagram-global.ts";
export { busEvents } from "./event-bus.ts";
export type {
  DecisionTableAccess,
  ModelRepository,
  NewDecisionTable,
  ReferencedKind,
} from "./model-repository.ts";
export type { Modeler } from "./modeler.ts";
export { commonConfig, type ModelerConfig } from "./modeler-config.ts";
export { useEditorVariant, useModeler } from "./modeler-context.ts";
export { ModelerElement, type ModelerEvents, type ModelerProps } from "./modeler-element.ts";
export type { ModelerKind } from "./modeler-kind.ts";
export { createPageNamespace } from "./page-namespace.ts";
export type { EditorVariant } from "./panel/editor-variant.ts";
export { HostCombobox } from "./panel/host-combobox.tsx";
export { callProvider, useHasProvider, useHostList, useHostRepository } from "./panel/host-list.ts";
export { openPopup, openProperty } from "./panel/open-editor.tsx";
export { type FormProps, popupEditor } from "./panel/popup-editor.tsx";
export type {
  FieldProps,
  PopupEdit,
  PropertyEditor,
  PropertyEntry,
  PropertyPopup,
} from "./panel/property-editor.ts";
export { propertyEntry, setOtherProperties } from "./panel/property-entry.ts";
export { labelOf } from "./shape-label.ts";
export { caseSeparators, workflowSeparators } from "./toolbar-separators.ts";
