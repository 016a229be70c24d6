/*
 * Builds the viewer's frame from the layout document in the store: toolbar on top, side toolbar
 * and panel beside the panes, then notifications and dialogs. The controls from the other layout
 * modules are merged into one map and handed down by context, which is how a component name in the
 * layout finds its code. Markup features are optional, and their styles and host element join once
 * present.
 */
import { use, useRef } from "react";
import { readRecord } from "#base/json";
import { ExportDialogs } from "#viewer/export";
import { layout, readComponents } from "#viewer/store";
import {
  Notifications,
  Stylesheet,
  useIntl,
  useMarkupFeatures,
  useNavigableContainer,
  useSelector,
} from "#viewer/ui";
import { documentControls } from "./document-controls.tsx";
import styles from "./layout.css?inline";
import { menuComponents } from "./more-actions.tsx";
import { Pane, paneComponents, SplitPanes } from "./panes.tsx";
import { SidePanelHost, SideToolbar, tabButtons } from "./side-toolbar.tsx";
import { ComponentsContext, Controls } from "./slot.tsx";
import { viewControls } from "./view-controls.tsx";

/**
 * If two groups share a name, the later one wins. Built once outside the component, the map stays
 * the same object between renders, so context readers aren't redrawn on its account.
 */
const components = {
  ...viewControls,
  ...documentControls,
  ...menuComponents,
  ...tabButtons,
  ...paneComponents,
};

/** Arranges the viewer as the layout document says, once its texts have loaded. */
export function MainViewer() {
  // Suspends the component until the promise settles, so a Suspense boundary above has to show
  // something meanwhile.
  use(useIntl().loaded);
  const document = useSelector(layout.select);
  const markupFeatures = useMarkupFeatures();
  const panes = readComponents(document.mainContainer);
  // A single `container` takes precedence over the panes of `mainContainer`. With neither, the
  // default puts a plain page container in the pane.
  const [root = { component: "PageContainer" }] = readComponents([document.container]);
  return (
    <ComponentsContext value={components}>
      {/* A press anywhere gives the viewer the focus, and with it the keyboard's shortcuts. */}
      <div className="qv-ny-viewer qv-ny-flexColumn" tabIndex={-1}>
        <Stylesheet css={styles} />
        {markupFeatures && <Stylesheet css={markupFeatures.styles} />}
        {document.topToolbar && <TopToolbar entry={document[document.topToolbar]} />}
        <div className="qv-ny-flexRow qv-ny-flexExpandable">
          <SideToolbar />
          <SidePanelHost />
          {panes.length > 0 && !document.container ? <SplitPanes panes={panes} /> : <Pane slot={root} />}
        </div>
        <Notifications />
      </div>
      <ExportDialogs />
      {markupFeatures?.Host && <markupFeatures.Host />}
    </ComponentsContext>
  );
}

/**
 * `topToolbar` holds the key of the entry, not the entry itself. The three sections are drawn even
 * when the entry lacks them, so the others keep their places.
 */
function TopToolbar({ entry }: { entry: unknown }) {
  const element = useRef<HTMLDivElement>(null);
  useNavigableContainer("topToolbar", element, "horizontal");
  return (
    <div
      ref={element}
      className="qv-ny-top-toolbar"
      role="toolbar"
      aria-label={useIntl().formatMessage("TopToolbar.ariaLabel")}
    >
      {["left", "center", "right"].map((section) => (
        <div key={section} data-section={section}>
          <Controls list={readRecord(entry)[section]} />
        </div>
      ))}
    </div>
  );
}
