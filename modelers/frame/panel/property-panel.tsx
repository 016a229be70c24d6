import { useState } from "react";
import { textOf } from "#diagram/stencilsets";
import { TabStrip } from "#modelers/kit";
import { labelOf } from "../shape-label.ts";
import { useEditor, useModeler } from "../view/modeler-context.ts";
import { pressHistoryKey } from "./history-keys.ts";
import { panelGroups, type Tab } from "./panel-groups.ts";
import { PropertyRow } from "./property-row.tsx";

const tabs: readonly { readonly id: Tab; readonly title: string }[] = [
  { id: "basic", title: "Basic" },
  { id: "advanced", title: "Advanced" },
];

/** The properties of the selected shape, or of the whole diagram while nothing is selected. */
export function PropertyPanel() {
  const modeler = useModeler();
  const { config, kind } = modeler;
  const editor = useEditor();
  const [tab, setTab] = useState<Tab>("basic");
  if (!editor) return <aside id="propertiesHelpWrapper" className="property-section" />;
  const { selection, diagram } = editor;
  const hasTabs = config.showBasic && config.showAdvanced;
  const shownTab = hasTabs ? tab : config.showBasic ? "basic" : config.showAdvanced ? "advanced" : undefined;
  const shape = selection.length > 1 ? undefined : (selection[0] ?? diagram.canvas);
  const title = shape ? labelOf(shape) : `${selection.length} elements selected`;
  const stencil = shape && textOf(shape.stencil.title);
  return (
    <aside
      id="propertiesHelpWrapper"
      className="property-section"
      aria-label="Properties"
      onKeyDown={(event) => pressHistoryKey(modeler, event)}
    >
      <h2 className="property-section-header">{title}</h2>
      {stencil !== title && <p className="property-section-kind">{stencil}</p>}
      {hasTabs && shape && <TabStrip<Tab> tabs={tabs} active={tab} label="Properties" onOpen={setTab} />}
      <div className="selected-item-body">
        {shape ? (
          panelGroups(shape, shownTab, kind.isShown).map(({ title, hasLine, properties }) => (
            <section key={properties[0]?.key} className={hasLine ? "after-line" : undefined}>
              {title && <h3 className="group-header">{textOf(title)}</h3>}
              {properties.map((property) => (
                <PropertyRow
                  key={`${shape.resourceId} ${property.key}`}
                  editor={editor}
                  shape={shape}
                  property={property}
                />
              ))}
            </section>
          ))
        ) : (
          <p className="property-section-empty">Select one element to see its properties.</p>
        )}
      </div>
    </aside>
  );
}
