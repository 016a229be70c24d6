/** The layout document, which arranges the viewer. `viewer/README.md` describes each component. */
export interface ViewerLayout {
  /** The key of a `ToolbarEntry`. */
  topToolbar?: string;
  /** The root pane. Default: the page container. */
  container?: LayoutComponent;
  /** In place of `container`: panes side by side. */
  mainContainer?: LayoutComponent[];
  /** The keys of two lists of components. */
  sideToolbar?: string;
  moreActionMenuList?: string;
  /** "pdf" and "tiff". Each has an `ExportForm` under "<name>Export", and may have "<name>ExportDefaults". */
  exportDialogs?: string[];
  pdfExportActions?: ExportAction[];
  /** The entries that components name by their `layoutKey`, and the export dialogs' option lists. */
  [key: string]: unknown;
}

/** A control or a pane. Further settings, such as `size`, stand beside `component`. */
export interface LayoutComponent {
  component: string;
  layoutKey?: string;
  /** Of a tab: a message id or the text itself. */
  title?: string;
  /** A pane with an `eventKey` raises "<eventKey>PaneLoaded" when it shows. */
  props?: { eventKey?: string; [name: string]: unknown };
  [setting: string]: unknown;
}

export type ToolbarEntry = Partial<Record<"left" | "center" | "right", LayoutComponent[]>>;

export interface TabContainerEntry {
  sidebarName?: string;
  tabs?: LayoutComponent[];
}

export interface SplitPaneEntry {
  /** The pane that keeps its width and can be closed, unless the other one is a tab container. */
  primary?: "first" | "second";
  sidebarName?: string;
  /** The title or the component of the tab that is open at first. Without it the sidebar starts closed. */
  activeTab?: string;
  panes?: LayoutComponent[];
}

export interface ToolPalette {
  title?: string;
  tools?: { tool: string; props?: Record<string, unknown> }[];
}

export interface Choice {
  value: string;
  label?: string;
}

export interface CustomControlEntry {
  label?: string;
  icon?: string;
  toolTip?: string;
  /** Of a dropdown. */
  options?: Choice[];
}

/** A field of an export dialog, or a container of fields: FormColumns, FormSection or FieldSet. */
export interface ExportFormItem {
  component: string;
  title?: string;
  fields?: ExportFormItem[];
}

export interface ExportForm {
  title?: string;
  fields?: ExportFormItem[];
}

export interface ExportAction {
  id: string;
  label?: string;
}
