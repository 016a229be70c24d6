import type { StencilSetJson } from "#diagram/stencilsets";

/** The platform's services for models, as the host reaches them. */
export interface Endpoints {
  validateProcessModel?: string;
  convertJsonToBPMNXml?: string;
  importProcessModelXml?: string;
  /** Go with every request, such as Authorization. */
  headers?: Record<string, string>;
}

/** What a host can set. A key that it gives counts whole, also with no value. */
export interface ModelerConfig {
  showValidation: boolean;
  showExport: boolean;
  /** False: both panels start collapsed. */
  showSidePanels: boolean;
  helpDocumentLink: string;
  showImport: boolean;
  showCut: boolean;
  showCopy: boolean;
  showPaste: boolean;
  showDelete: boolean;
  showRedo: boolean;
  showUndo: boolean;
  /** Takes their keys from undo and redo. */
  disableUndoRedo: boolean;
  showAlignVertical: boolean;
  showAlignHorizontal: boolean;
  showSameSize: boolean;
  showZoomIn: boolean;
  showZoomOut: boolean;
  showZoomActualSize: boolean;
  showZoomFit: boolean;
  showAddBendPoint: boolean;
  showRemoveBendPoint: boolean;
  showHelp: boolean;
  showTargetNameSpaceAsDropdown: boolean;
  /** With both, the property panel has two tabs; with one, its properties alone; with none, all in one list. */
  showBasic: boolean;
  showAdvanced: boolean;
  roleAssignmentType?: "group" | "user";
  showAclDropdown?: boolean;
  showFormsList?: boolean;
  accessType?: "userAccess" | "clientAccess";
  endPointURLs?: Endpoints;
  /** Takes the place of the built-in stencil set. */
  customPaletteJSON?: StencilSetJson;
  customCSSURL?: string;
  aclCustomCSSURL?: string;
}

/** The keys and values that all modelers start from. */
export const commonConfig: ModelerConfig = {
  showValidation: false,
  showExport: false,
  showSidePanels: true,
  helpDocumentLink: "",
  showImport: false,
  showCut: true,
  showCopy: true,
  showPaste: true,
  showDelete: true,
  showRedo: true,
  showUndo: true,
  disableUndoRedo: false,
  showAlignVertical: true,
  showAlignHorizontal: true,
  showSameSize: true,
  showZoomIn: true,
  showZoomOut: true,
  showZoomActualSize: true,
  showZoomFit: true,
  showAddBendPoint: true,
  showRemoveBendPoint: true,
  showHelp: true,
  showTargetNameSpaceAsDropdown: false,
  showBasic: true,
  showAdvanced: true,
};
