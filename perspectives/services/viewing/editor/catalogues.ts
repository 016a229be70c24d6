/*
 * Holds the tables that the layout editor offers its choices from: components for slots, tools
 * with their default properties, and the fields, containers, dialogs and banners of an export.
 * Nearly all of it is plain data, and the order of a list is the order in which its entries are
 * written here. Two small builders make the component entries, and the tool groups are spread out
 * into a map with one entry per tool.
 */
import type { JsonRecord } from "#base/json";
import type { OptionKey } from "../layouts/export-options.ts";

/**
 * A component that a slot can hold. Fields beyond these four are copied into the slot; one named "<group>__<name>"
 * goes into an object.
 */
export interface CatalogueComponent {
  value: string;
  label: string;
  /** Where it can stand. */
  action: "pane" | "control";
  /** Its title as a tab. */
  title?: string;
  /**
   * Lets an entry carry fields such as layoutKey or size. The price is that a misspelt optional
   * field, say "titel", passes the type check as one more unknown field.
   */
  [field: string]: unknown;
}

/**
 * The extra fields are spread last, so one named like a fixed field would replace it.
 */
const pane = (value: string, label: string, fields: JsonRecord = {}): CatalogueComponent => ({
  value,
  label,
  action: "pane",
  ...fields,
});

/**
 * Reuses pane for the common part and then sets the action last, so that neither pane's own action
 * nor one among the fields can win.
 */
const control = (value: string, label: string, fields: JsonRecord = {}): CatalogueComponent => ({
  ...pane(value, label, fields),
  action: "control",
});

/**
 * A field beyond the four declared ones ends up in the slot, as the size 18 of CloseButton does.
 * By the naming rule above, props__eventKey of CustomPane stands for { props: { eventKey: "custom"
 * } }. Several components may share one layoutKey: StampPane and StampRasterPane both have
 * "stampTools".
 */
export const componentCatalogue: CatalogueComponent[] = [
  pane("PageContainer", "Pages of the document", { title: "Document" }),
  pane("FullSizeSplitPane", "Two panes side by side", { layoutKey: "split" }),
  pane("TabContainer", "Tabs", { layoutKey: "tabs" }),
  pane("ThumbnailPane", "Thumbnails", { title: "Pages" }),
  pane("SearchResultsPane", "Search results", { title: "Search" }),
  pane("MarkupPane", "Markup tools", { title: "Markup tools", layoutKey: "markupTools" }),
  pane("NavigationPane", "List of markups", { title: "Markups", layoutKey: "markupFilters" }),
  pane("TakeoffPane", "Takeoff tools", { title: "Takeoff", layoutKey: "takeoffTools" }),
  pane("StampPane", "Stamps", { title: "Stamps", layoutKey: "stampTools" }),
  pane("StampRasterPane", "Stamps and images", { title: "Stamps and images", layoutKey: "stampTools" }),
  pane("RasterPane", "Images", { title: "Images", layoutKey: "rasterTools" }),
  pane("CustomPane", "Custom pane", { title: "Custom", props__eventKey: "custom" }),
  control("TitleText", "Title"),
  control("DocumentTitle", "Title and version"),
  control("PageSelector", "Page selector"),
  control("ZoomOutButton", "Zoom out"),
  control("ZoomSelector", "Zoom level"),
  control("ZoomInButton", "Zoom in"),
  control("ZoomWidthButton", "Fit width"),
  control("ZoomExtentsButton", "Fit page"),
  control("ZoomToRectangleButton", "Zoom to area"),
  control("RotateButton", "Rotate clockwise"),
  control("RotateCounterclockwiseButton", "Rotate counterclockwise"),
  control("RotatePageButton", "Rotate page"),
  control("SelectTextButton", "Select text"),
  control("SelectButton", "Select markups"),
  control("PanButton", "Pan"),
  control("SearchTextInput", "Search field", { layoutKey: "searchOptions" }),
  control("SaveButton", "Save markups"),
  control("DownloadButton", "Download"),
  control("ExportButton", "Export"),
  control("ToggleSidebarButton", "Toggle sidebar"),
  control("CustomButton", "Custom button", { layoutKey: "button" }),
  control("CustomDropdown", "Custom dropdown", { layoutKey: "dropdown" }),
  control("CloseButton", "Close", { size: 18 }),
  control("Separator", "Separator"),
];

export const searchOptions = ["matchCase", "wholeWord", "regularExpression"];

export const navigationFilters = [
  "annotations",
  "comments",
  "changemarks",
  "redactions",
  "stamps",
  "takeoffs",
];

/**
 * The list case is needed for the reasons of a redaction.
 */
export type ToolValue = string | number | boolean | string[];

/**
 * Shared by the closed shapes and the lines; textUnderline and textStrike take just its color. In
 * colors of eight hex digits the last two are the opacity: "ff" is solid, "80" about half, "00"
 * fully transparent.
 */
const stroke = { strokeColor: "#d92d20ff", strokeWidth: 0.2, strokeStyle: "solid" };

/**
 * Tools with the same properties share a row. The names are split at single spaces, so a double
 * space would create a tool with an empty name, and a tool listed twice would keep the properties
 * of its last row. The copy made for each tool is shallow: redaction and redactionArea hold the
 * same reasons array, which must therefore be replaced and not changed in place. Tools of the last
 * row get a title and nothing else.
 */
const toolGroups: [tools: string, props: Record<string, ToolValue>][] = [
  ["rectangle ellipse polygon closedSketch cloudRectangle cloudPolygon", { ...stroke, fill: "#ffffff00" }],
  ["line polyline arc sketch crossout scratchout", stroke],
  [
    "text",
    {
      font: "sans-serif",
      size: 0.152,
      foregroundColor: "#17212bff",
      backgroundColor: "#ffffff00",
      bold: false,
      italic: false,
      underline: false,
    },
  ],
  ["highlight", { highlightFill: "#ffd44780" }],
  ["changemark textHighlight", { fill: "#ffd44780" }],
  ["textUnderline textStrike", { strokeColor: stroke.strokeColor }],
  ["redaction redactionArea", { redactionColor: "#000000", reasons: [] }],
  [
    "selection peekRectangle takeoffLine takeoffPolyline takeoffRectangle takeoffPolygon takeoffEllipse takeoffCount",
    {},
  ],
];

/** The optional properties of each tool, with their default values. */
export const toolCatalogue = new Map<string, Record<string, ToolValue>>(
  toolGroups.flatMap(([tools, props]) => tools.split(" ").map((tool) => [tool, { title: "", ...props }])),
);

export interface ExportCatalogueEntry {
  /** "" is a divider. */
  value: string;
  label: string;
  /**
   * Shown as a second line below the label in the field menu.
   */
  description?: string;
  /** The entry of the layout that holds its choices. */
  list?: OptionKey;
  /** The containers in which it may stand; any by default. */
  components?: string[];
}

/**
 * One shared object that stands in the catalogue more than once, so a menu cannot use the value as
 * a unique key.
 */
export const divider: ExportCatalogueEntry = { value: "", label: "" };

/**
 * Membership in this list decides whether the export form shows nested fields below a slot. The
 * values also appear in the components of catalogue entries, so both have to be renamed together.
 */
export const exportContainers: ExportCatalogueEntry[] = [
  {
    value: "FormColumns",
    label: "FormColumns",
    description: "Components will be displayed in 2 columns, order left-right, top-bottom",
  },
  {
    value: "FormSection",
    label: "Form section (rows)",
    description: "Components will be displayed in rows, one per row",
  },
  {
    value: "FieldSet",
    label: "Field Set (panel w. title)",
    description: "Components will be displayed a panel with a specified title",
  },
];

/**
 * An entry without a list, such as Resolution, has no option list in the layout. Banners names two
 * of the three containers and so leaves out FormColumns.
 */
export const exportCatalogue: ExportCatalogueEntry[] = [
  { value: "PageOutput", label: "Pages", list: "pageOutputOptions" },
  { value: "PageSize", label: "Page size", list: "pageSizeOptions" },
  { value: "Orientation", label: "Orientation", list: "orientationOptions" },
  { value: "IsoConformance", label: "Standard", list: "isoOptions" },
  { value: "Layers", label: "Layers", list: "layerOptions" },
  divider,
  { value: "Compression", label: "Compression", list: "compressionOptions" },
  { value: "ColorConversion", label: "Colors", list: "colorConversionOptions" },
  { value: "ColorDepth", label: "Color depth", list: "colorDepthOptions" },
  { value: "Resolution", label: "Resolution" },
  divider,
  { value: "IncludeMarkups", label: "Include markups" },
  {
    value: "Banners",
    label: "Banners and watermark",
    list: "fontOptions",
    components: ["FormSection", "FieldSet"],
  },
];

export const exportDialogNames = ["pdf", "tiff"];

/**
 * The banner editor shows these rows first, in this order, and compares with the exact name
 * "Watermark" to decide where a color can be set.
 */
export const bannerNames = [
  "TopLeft",
  "TopCenter",
  "TopRight",
  "BottomLeft",
  "BottomCenter",
  "BottomRight",
  "Watermark",
];
