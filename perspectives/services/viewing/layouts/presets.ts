/*
 * Describes the viewer's screens as plain objects: toolbars, split panes, sidebars, tool palettes
 * and export forms. The parts refer to one another by name: a `layoutKey` or `topToolbar` holds
 * the name of another property of the same layout, so the two have to be renamed together. `slots`
 * and `palette` turn strings of names into entries, and `withExport` derives a layout with export
 * dialogs from one without. The presets share the base objects and their arrays, so a change has
 * to be made on a copy.
 */
import type { LayoutComponent, ToolPalette, ViewerLayout } from "#viewer";
import { type ExportAction, exportActions } from "../exports/export-names.ts";
import { exportOptionLists } from "./export-options.ts";

/**
 * The order of the names is the order of the entries: "PageSelector Separator" gives [{ component:
 * "PageSelector" }, { component: "Separator" }]. Names are split at every single space, so a
 * double or trailing space would add an entry with an empty name. A component that needs more than
 * its name, such as a `layoutKey` or a `size`, has to be written out as an object.
 */
const slots = (names: string): LayoutComponent[] => names.split(" ").map((component) => ({ component }));

/**
 * The title is a key with a prefix: "shapes" becomes "toolPalette.shapes". The tools are split as
 * in `slots`.
 */
const palette = (title: string, tools: string): ToolPalette => ({
  title: `toolPalette.${title}`,
  tools: tools.split(" ").map((tool) => ({ tool })),
});

/**
 * Put into longer strings of names, so it must neither begin nor end with a space.
 */
const zoom = "ZoomOutButton ZoomSelector ZoomInButton ZoomWidthButton ZoomExtentsButton";

/**
 * The accessible layout replaces `sidebarName`, because that has to match the name in its own
 * split.
 */
const pagesAndSearch = { sidebarName: "leftSidebar", tabs: slots("ThumbnailPane SearchResultsPane") };

const tabContainer = (layoutKey: string) => ({ component: "TabContainer", layoutKey });

/**
 * Two nested splits make three columns: the left sidebar, the pages, the right sidebar. In each
 * split `primary` points at the pane with the tabs, so swapping the panes means changing it too.
 * `satisfies` checks the object but keeps its exact keys, which `withExport` needs to accept
 * "toolbarFull".
 */
const full = {
  topToolbar: "toolbarFull",
  toolbarFull: {
    left: slots("SelectTextButton PanButton ZoomToRectangleButton Separator PageSelector"),
    center: slots(`${zoom} RotateButton RotatePageButton`),
    right: slots("SearchTextInput SaveButton"),
  },
  container: { component: "FullSizeSplitPane", layoutKey: "leftSplit" },
  leftSplit: {
    primary: "first",
    sidebarName: "leftSidebar",
    activeTab: "ThumbnailPane",
    panes: [tabContainer("leftSidebar"), { component: "FullSizeSplitPane", layoutKey: "rightSplit" }],
  },
  leftSidebar: pagesAndSearch,
  rightSplit: {
    primary: "second",
    sidebarName: "rightSidebar",
    activeTab: "",
    panes: [{ component: "PageContainer" }, tabContainer("rightSidebar")],
  },
  rightSidebar: {
    sidebarName: "rightSidebar",
    tabs: [
      { component: "MarkupPane", layoutKey: "markupTools" },
      ...slots("StampRasterPane"),
      { component: "TakeoffPane", layoutKey: "takeoffTools" },
      ...slots("NavigationPane"),
    ],
  },
  markupTools: [
    palette(
      "shapes",
      "rectangle ellipse line polyline polygon arc sketch closedSketch cloudRectangle cloudPolygon crossout scratchout",
    ),
    palette("annotations", "text changemark highlight textHighlight textUnderline textStrike"),
    palette("redactions", "redaction redactionArea peekRectangle"),
  ],
  takeoffTools: [
    palette(
      "takeoff",
      "takeoffLine takeoffPolyline takeoffRectangle takeoffPolygon takeoffEllipse takeoffCount",
    ),
  ],
} satisfies ViewerLayout;

/** Nothing here needs a drag, and the pages come before the sidebar in the order of the keyboard. */
const accessible = {
  topToolbar: "toolbarAccessible",
  toolbarAccessible: {
    left: slots("TitleText"),
    center: slots(
      `PageSelector Separator ${zoom} RotateCounterclockwiseButton RotateButton RotatePageButton`,
    ),
    right: slots("SearchTextInput ToggleSidebarButton"),
  },
  container: { component: "FullSizeSplitPane", layoutKey: "split" },
  split: {
    primary: "second",
    sidebarName: "sidebar",
    activeTab: "",
    panes: [{ component: "PageContainer" }, tabContainer("sidebar")],
  },
  sidebar: { ...pagesAndSearch, sidebarName: "sidebar" },
} satisfies ViewerLayout;

/**
 * The empty `right` is needed, as `withExport` spreads it before adding its two buttons.
 */
const bare = {
  topToolbar: "toolbarExport",
  toolbarExport: { left: slots("TitleText"), center: slots("PageSelector"), right: [] },
  container: { component: "PageContainer" },
} satisfies ViewerLayout;

/** Without titles and labels of its own, it speaks the viewer's language. */
const exportForm = (columns: string) => ({
  fields: [{ component: "FormColumns", fields: slots(columns) }, ...slots("IncludeMarkups Banners")],
});

/** Adds the export dialogs, and their button at the end of the toolbar. */
function withExport<Key extends string>(
  layout: ViewerLayout & Record<Key, { right: LayoutComponent[] }>,
  toolbar: Key,
  actions: ExportAction[] = ["download"],
): ViewerLayout {
  // Picked by name, so a further list has to be named here before it reaches the viewer.
  const { orientationOptions, fontOptions, colorConversionOptions, pageOutputOptions } = exportOptionLists;
  // The base layout stays as it was, which matters because `full` itself is the NoExport preset.
  // With "toolbarFull" the right side becomes SearchTextInput, SaveButton, DownloadButton,
  // ExportButton. By default `pdfExportActions` is [{ id: "download" }].
  return {
    ...layout,
    [toolbar]: {
      ...layout[toolbar],
      right: [...layout[toolbar].right, ...slots("DownloadButton ExportButton")],
    },
    exportDialogs: ["pdf", "tiff"],
    pdfExport: exportForm("PageOutput Orientation"),
    pdfExportDefaults: { pageOutput: "all", includeMarkups: true },
    tiffExport: exportForm("PageOutput Orientation ColorConversion Resolution"),
    tiffExportDefaults: { pageOutput: "all", includeMarkups: true, dpi: 200 },
    ...{ orientationOptions, fontOptions, colorConversionOptions, pageOutputOptions },
    pdfExportActions: actions.map((id) => ({ id })),
  };
}

/** The layouts that the View perspective offers. Its documents needn't be the library's, so exports are downloads. */
export const layoutPresets = {
  Full: withExport(full, "toolbarFull"),
  NoExport: full,
  ExportOnly: withExport(bare, "toolbarExport"),
  Accessible: withExport(accessible, "toolbarAccessible"),
  "A11Y-NoExp": accessible,
  Simple: {
    topToolbar: "toolbarSimple",
    toolbarSimple: {
      left: slots("ZoomOutButton ZoomInButton"),
      center: slots("TitleText"),
      right: [
        { component: "CustomButton", layoutKey: "customButton" },
        { component: "CloseButton", size: 18 },
      ],
    },
    container: { component: "PageContainer" },
    customButton: { label: "Get viewer config", icon: "custom-button", toolTip: "Get viewer config" },
  },
} satisfies Record<string, ViewerLayout>;

/**
 * A union of the exact names, which works because `layoutPresets` is checked with `satisfies`;
 * annotated as a Record, it would be widened to string.
 */
export type PresetName = keyof typeof layoutPresets;

/**
 * Differs from the Full preset only in `pdfExportActions`, which has an entry for each of
 * `exportActions`.
 */
export const libraryLayout = withExport(full, "toolbarFull", exportActions);

/**
 * Has no `right` in its toolbar, so it can't go through `withExport` as it stands.
 */
export const compareLayout: ViewerLayout = {
  topToolbar: "toolbarCompare",
  toolbarCompare: { center: slots(`PageSelector Separator ${zoom}`) },
  container: { component: "PageContainer" },
};
