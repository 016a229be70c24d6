import type { StencilSetJson } from "#diagram/stencilsets";

/** The URLs of the host's validation and conversion services. */
export interface Endpoints {
  validateProcessModel?: string;
  convertJsonToBPMNXml?: string;
  importProcessModelXml?: string;
  /** Sent with every request, such as Authorization. */
  headers?: Record<string, string>;
}

/** Merged shallowly over the defaults: a key that the host gives replaces the default, even if it is `undefined`. */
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
  /** Disables the keyboard shortcuts of undo and redo. */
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
  /** Both: two tabs. One: only that tab's properties. Neither: all properties in one list. */
  showBasic: boolean;
  showAdvanced: boolean;
  roleAssignmentType?: "group" | "user";
  showAclDropdown?: boolean;
  showFormsList?: boolean;
  accessType?: "userAccess" | "clientAccess";
  endPointURLs?: Endpoints;
  /** Replaces the built-in stencil set. */
  customPaletteJSON?: StencilSetJson;
  customCSSURL?: string;
  aclCustomCSSURL?: string;
}

/** The defaults that all diagram modelers share. */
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
