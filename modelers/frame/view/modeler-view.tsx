import { type ReactElement, useEffect, useState } from "react";
import { PendingEditsContext, Tooltips } from "#modelers/kit";
import type { Modeler } from "../modeler.ts";
import { ModelerContext, useModelerState } from "../modeler-context.ts";
import { PropertyPanel } from "../panel/property-panel.tsx";
import { describeSelection } from "../shape-label.ts";
import { handleShortcut } from "../shortcuts.ts";
import { CanvasArea } from "./canvas-area.tsx";
import { PaletteSection } from "./palette-section.tsx";
import { ToastArea } from "./toast-area.tsx";
import { Toolbar } from "./toolbar.tsx";

/** The whole user interface: header, toolbar, palette, canvas, property panel and dialogs. */
export function ModelerView({ modeler }: { modeler: Modeler }): ReactElement {
  return (
    <ModelerContext value={modeler}>
      <PendingEditsContext value={modeler.pendingEdits}>
        <Frame modeler={modeler} />
        <OpenDialogs />
      </PendingEditsContext>
      <ToastArea />
      <Tooltips root={modeler.root} />
    </ModelerContext>
  );
}

function Frame({ modeler }: { modeler: Modeler }) {
  const { showSidePanels } = modeler.config;
  const [isPaletteOpen, setPaletteOpen] = useState(showSidePanels);
  /** The closed palette leaves no strip if it was closed together with the properties. */
  const [hasStrip, setStrip] = useState(true);
  const [arePropertiesOpen, setPropertiesOpen] = useState(showSidePanels);
  const isStandalone = useModelerState((state) => state.isStandalone);
  const togglePalette = (isOpen: boolean) => {
    setPaletteOpen(isOpen);
    setStrip(true);
  };

  useEffect(() => {
    const frame = modeler.root.getElementById("main");
    const listeners = new AbortController();
    frame?.addEventListener("keydown", (event) => handleShortcut(modeler, event), {
      signal: listeners.signal,
    });
    return () => listeners.abort();
  }, [modeler]);

  return (
    <>
      {isStandalone && (
        <header id="main-header" className="header">
          {modeler.kind.header}
        </header>
      )}
      <div id="main" className="wrapper full clearfix">
        <Toolbar
          isPaletteOpen={isPaletteOpen}
          isAnyPanelOpen={isPaletteOpen || arePropertiesOpen}
          onTogglePalette={() => togglePalette(!isPaletteOpen)}
          onTogglePanels={(isOpen) => {
            setPaletteOpen(isOpen);
            setStrip(isOpen);
            setPropertiesOpen(isOpen);
          }}
        />
        <div className="workspace row-no-gutter">
          <SelectionStatus />
          <PaletteSection isOpen={isPaletteOpen} hasStrip={hasStrip} onToggle={togglePalette} />
          <CanvasArea
            isPaletteOpen={isPaletteOpen}
            arePropertiesOpen={arePropertiesOpen}
            onToggleProperties={setPropertiesOpen}
          >
            <PropertyPanel isOpen={arePropertiesOpen} />
          </CanvasArea>
        </div>
      </div>
    </>
  );
}

/** Says what is selected, since the focus stays on the diagram. */
function SelectionStatus() {
  const text = useModelerState(({ editor }) => (editor ? describeSelection(editor.selection) : ""));
  return (
    <p className="spoken" role="status">
      {text}
    </p>
  );
}

const OpenDialogs = () => (
  <>
    {useModelerState(({ dialog }) => dialog)}
    {useModelerState(({ notice }) => notice)}
  </>
);
