import { type ReactElement, useEffect, useState } from "react";
import { Hints, PendingEditsContext } from "#modelers/kit";
import type { Modeler } from "../modeler.ts";
import { PropertyPanel } from "../panel/property-panel.tsx";
import { CanvasArea } from "./canvas-area.tsx";
import { Messages } from "./messages.tsx";
import { ModelerContext, useModelerState } from "./modeler-context.ts";
import { PaletteSection } from "./palette-section.tsx";
import { pressKey } from "./press-key.ts";
import { StencilIcon } from "./stencil-icon.tsx";
import { Toolbar } from "./toolbar.tsx";

/** All that stands around the diagram, with the diagram in the middle. */
export function ModelerView({ modeler }: { modeler: Modeler }): ReactElement {
  return (
    <ModelerContext value={modeler}>
      <PendingEditsContext value={modeler.pendingEdits}>
        <Frame modeler={modeler} />
        <OpenDialog />
      </PendingEditsContext>
      <Messages />
      <Hints root={modeler.root} />
    </ModelerContext>
  );
}

function Frame({ modeler }: { modeler: Modeler }) {
  const { showSidePanels } = modeler.config;
  const [isPaletteOpen, setPaletteOpen] = useState(showSidePanels);
  const [arePropertiesOpen, setPropertiesOpen] = useState(showSidePanels);
  const isStandalone = useModelerState((state) => state.isStandalone);

  useEffect(() => {
    const frame = modeler.root.getElementById("main");
    const end = new AbortController();
    frame?.addEventListener("keydown", (event) => pressKey(modeler, event), { signal: end.signal });
    return () => end.abort();
  }, [modeler]);

  return (
    <>
      {isStandalone && (
        <header id="main-header" className="header">
          <StencilIcon name="diagram" />
          {modeler.kind.title}
        </header>
      )}
      <div id="main" className="wrapper full">
        <Toolbar
          isPaletteOpen={isPaletteOpen}
          isPanelOpen={isPaletteOpen || arePropertiesOpen}
          onTogglePalette={() => setPaletteOpen(!isPaletteOpen)}
          onTogglePanels={(isOpen) => {
            setPaletteOpen(isOpen);
            setPropertiesOpen(isOpen);
          }}
        />
        <div className="workspace">
          <PaletteSection isOpen={isPaletteOpen} onToggle={setPaletteOpen} />
          <CanvasArea
            isPaletteOpen={isPaletteOpen}
            arePropertiesOpen={arePropertiesOpen}
            onToggleProperties={setPropertiesOpen}
          />
          {arePropertiesOpen && <PropertyPanel />}
        </div>
      </div>
    </>
  );
}

const OpenDialog = () => useModelerState(({ dialog }) => dialog);
