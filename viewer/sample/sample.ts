/*
 * Runs a sample page around the viewer. It builds two versions of a lease, creates the viewer and
 * connects the page's controls to it: the layout choice, the file field, the comparison buttons
 * and the line that names the latest event. Once all handlers are in place, it applies the chosen
 * layout and adds the first lease.
 */
import ViewerEntry from "../define.ts";
import type { ViewerLayout } from "../index.ts";
import { samplePublication } from "./sample-publication.ts";

/**
 * Names must be parted by exactly one blank, as a second one would yield a component with an empty
 * name.
 */
const slots = (names: string) => names.split(" ").map((component) => ({ component }));

const layouts: Record<string, ViewerLayout> = {
  Tabs: {
    topToolbar: "toolbar",
    toolbar: {
      left: slots("TitleText Separator SelectTextButton PanButton ZoomToRectangleButton"),
      center: slots(
        "PageSelector Separator ZoomOutButton ZoomSelector ZoomInButton ZoomWidthButton ZoomExtentsButton RotateButton",
      ),
      right: [
        ...slots("SearchTextInput DownloadButton ExportButton"),
        { component: "CustomButton", layoutKey: "about" },
      ],
    },
    about: { icon: "info", toolTip: "Raise an event" },
    container: { component: "FullSizeSplitPane", layoutKey: "split" },
    split: {
      activeTab: "ThumbnailPane",
      panes: [{ component: "TabContainer", layoutKey: "sidebar" }, { component: "PageContainer" }],
    },
    sidebar: { tabs: slots("ThumbnailPane SearchResultsPane MarkupPane NavigationPane") },
  },
  Preview: {
    topToolbar: "toolbar",
    toolbar: {
      left: slots("DocumentTitle"),
      right: slots("ZoomOutButton ZoomInButton Maximize MoreAction ClosePreviewButton"),
    },
    sideToolbar: "buttons",
    buttons: slots("PagesTabButton SearchTabButton"),
    moreActionMenuList: "menu",
    menu: slots("DownloadMenuItem SwitchToMenuItem"),
  },
};

/**
 * Only the rent on the first page and the notice on the second depend on the arguments, so a
 * comparison of two leases has differences there and none on the third page.
 */
const lease = (rent: string, notice: string) => [
  [
    "LEASE AGREEMENT",
    "",
    "Northwind Storage lets unit 14 to the tenant.",
    `The rent is ${rent} a month, due on the first day.`,
  ],
  [
    "TERM",
    "",
    `Either party may end the lease with ${notice} notice.`,
    "The tenant returns the unit empty and clean.",
  ],
  ["SIGNATURES", "", "Landlord", "", "Tenant"],
];
const first = samplePublication(
  "00000000-0000-4000-8000-000000000001",
  "Lease 2025",
  lease("120 dollars", "three months'"),
);
/**
 * Not added to the viewer at the start; it serves as the other side of the comparison.
 */
const second = samplePublication(
  "00000000-0000-4000-8000-000000000002",
  "Lease 2026",
  lease("135 dollars", "one month's written"),
);

const viewer = ViewerEntry({ options: { userName: "Sample user" } });
/**
 * The cast hides a null, so an element missing from the page fails only where its result is used.
 */
const byId = <Type extends HTMLElement>(id: string) => document.getElementById(`sample-${id}`) as Type;

const layoutChoice = byId<HTMLSelectElement>("layout");
const applyLayout = () => viewer.setLayout(layouts[layoutChoice.value] ?? {});
// An option made from a text alone also has it as its value, which is why the select's value works
// as a key of the layouts.
layoutChoice.append(...Object.keys(layouts).map((name) => new Option(name)));
layoutChoice.onchange = applyLayout;

byId<HTMLInputElement>("file").onchange = async ({ target }) => {
  // A cancelled choice may leave no file, and the publications shown so far then stay.
  const [file] = (target as HTMLInputElement).files ?? [];
  if (!file) return;
  viewer.clearAllPublications();
  await viewer.addCsrDocBySource(URL.createObjectURL(file), file.type, file.name);
};
for (const mode of ["text", "graphical"] as const)
  byId(`compare-${mode}`).onclick = () => viewer.compare(first, second, mode);
// The events are caught on the window. Each one replaces the text of the one before.
for (const name of ["aboutClick", "close", "viewerExpanded", "viewerCollapsed", "requestClassicViewer"]) {
  addEventListener(`cantrixView-${name}`, () => byId("event").replaceChildren(`Event: ${name}`));
}

// Adding options by script raises no change event, so the first layout is applied by hand.
applyLayout();
viewer.addPublication(first);
void viewer.enableMarkups();
