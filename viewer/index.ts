export type * from "#viewer/api";
export type {
  Choice,
  CustomControlEntry,
  ExportAction,
  ExportForm,
  ExportFormItem,
  FeatureOptions,
  LayoutComponent,
  SplitPaneEntry,
  TabContainerEntry,
  ToolbarEntry,
  ToolPalette,
  ViewerLayout,
  ViewerOptions,
} from "#viewer/store";
