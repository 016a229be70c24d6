/*
 * Renders the side panel for whatever is selected in the editor. `PropertyPanel` handles the
 * history keys for everything inside it, `Selection` decides which shape is shown, and
 * `ShapeProperties` turns that shape's groups into sections of rows. The chosen tab is the only
 * state kept here; the values are read from the shape by the rows.
 */
import { useState } from "react";
import { classNames } from "#base/class-names";
import type { Editor } from "#diagram/editor";
import type { AbstractShape } from "#diagram/shapes";
import { textOf } from "#diagram/stencilsets";
import { TabStrip, usePreload } from "#modelers/kit";
import { useEditor, useModeler } from "../modeler-context.ts";
import { labelOf } from "../shape-label.ts";
import { handleHistoryShortcut } from "../shortcuts.ts";
import { type PanelTab, panelGroups } from "./panel-groups.ts";
import { PropertyRow } from "./property-row.tsx";

const tabs = [
  { id: "basic", title: "Basic" },
  { id: "advanced", title: "Advanced" },
] as const;

/** The properties of the selected shape, or of the diagram while nothing is selected. */
export function PropertyPanel({ isOpen }: { readonly isOpen: boolean }) {
  const modeler = useModeler();
  // Can be missing, in which case the panel stays empty even while it is open.
  const editor = useEditor();
  usePreload(modeler.kind.loadPopups);
  return (
    <aside
      id="propertiesHelpWrapper"
      className={classNames("property-section", !isOpen && "collapsed")}
      aria-label="Properties"
      onKeyDown={(event) => handleHistoryShortcut(modeler, event.nativeEvent)}
    >
      {isOpen && editor && <Selection editor={editor} />}
    </aside>
  );
}

function Selection({ editor }: { readonly editor: Editor }) {
  const { selection, diagram } = editor;
  // With nothing selected, `selection[0]` is undefined and the canvas stands in, which carries the
  // properties of the diagram itself. Two or more shapes get only a count, as a row edits a single
  // shape.
  if (selection.length <= 1)
    return <ShapeProperties editor={editor} shape={selection[0] ?? diagram.canvas} />;
  return (
    <div id="propertySection" className="selected-item-section">
      <Header title={`${selection.length} elements selected`} />
      <p className="selected-item-body withOutHeader">Select one element to see its properties.</p>
    </div>
  );
}

function ShapeProperties({ editor, shape }: { readonly editor: Editor; readonly shape: AbstractShape }) {
  const { config, kind } = useModeler();
  // The tab is stored with the shape it was chosen for, so a new selection shows up as a mismatch.
  // Setting the state during render makes React render again at once, before the rows of the new
  // shape could appear on the old tab. An effect would show them there first.
  const [active, setActive] = useState({ shape, tab: "basic" as PanelTab });
  // Each new selection starts on Basic.
  if (active.shape !== shape) setActive({ shape, tab: "basic" });
  const hasTabs = config.showBasic && config.showAdvanced;
  // Matters only without tabs. With `showBasic` off and `showAdvanced` on it is "advanced"; with
  // both off it is `undefined`, and `panelGroups` then returns the properties of both tabs
  // together.
  const onlyTab = config.showBasic ? "basic" : config.showAdvanced ? "advanced" : undefined;
  // Groups without properties are already dropped, so `properties[0]` below exists and its key can
  // identify the section.
  const groups = panelGroups(shape, hasTabs ? active.tab : onlyTab, kind.isPropertyVisible);
  return (
    <div id="propertySection" className="selected-item-section">
      <Header title={labelOf(shape)} subtitle={textOf(shape.stencil.title)} />
      {hasTabs && (
        <div className="scroll-header">
          <TabStrip<PanelTab>
            tabs={tabs}
            active={active.tab}
            label="Properties"
            tabElementId="property_Tab"
            onChange={(tab) => setActive({ shape, tab })}
          />
        </div>
      )}
      <div
        // Each tab opens at its top, however far the one before was scrolled.
        key={`${shape.resourceId} ${active.tab}`}
        className={`selected-item-body ${hasTabs ? "has-tabgroupheader" : "no-tabgroupheader"}`}
      >
        {groups.map(({ header, hasSeparator, properties }) => (
          <section key={properties[0]?.key} className={hasSeparator ? "group-seperator" : "detail-seperator"}>
            {header && (
              <h3 className="group-header" data-tooltip={textOf(header.description) || undefined}>
                {textOf(header.title)}
              </h3>
            )}
            {properties.map((property) => (
              <PropertyRow key={property.key} editor={editor} shape={shape} property={property} />
            ))}
          </section>
        ))}
      </div>
    </div>
  );
}

/**
 * Without a subtitle, or with one equal to the title, the paragraph stays but is empty, so the
 * same text isn't shown twice.
 */
const Header = ({ title, subtitle = title }: { readonly title: string; readonly subtitle?: string }) => (
  <header className="properties-header">
    <h2 className="property-section-header selected-item-title propsWindowTitle">{title}</h2>
    <p className="property-section-kind">{subtitle !== title && subtitle}</p>
  </header>
);
