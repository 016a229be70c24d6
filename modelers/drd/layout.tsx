/*
 * Mounts and unmounts the modeler's React tree as window events ask, and lays out its parts. A
 * cycle count keys the error boundary, so turning the modeler on again builds a new subtree, with
 * a new editor made from the host. That editor reaches the components below through context, while
 * the configuration is passed down as a prop. Inside the layout, a second key, the store's
 * `generation`, remounts just the canvas and the properties panel.
 */
import { ReactFlowProvider } from "@xyflow/react";
import { Component, type ReactNode, useLayoutEffect, useRef, useState } from "react";
import { useStore } from "zustand";
import { classNames } from "#base/class-names";
import { readRecord } from "#base/json";
import { Icon, Tooltips } from "#modelers/kit";
import { Canvas } from "./canvas/canvas.tsx";
import type { DrdModelerConfig } from "./configuration.ts";
import { DefaultDrdModel } from "./default-drd-model.ts";
import { DrdEditor, EditorContext } from "./editor.ts";
import type { DrdHost } from "./host.ts";
import { Sidebar } from "./palette.tsx";
import { Property } from "./properties-panel.tsx";
import { ToolbarComponent } from "./toolbar.tsx";

interface Props {
  readonly host: DrdHost;
  readonly root: ShadowRoot;
}

/** Shows the modeler while the window event `render` has it on. Each turn from off to on reads the host anew. */
export function DrdModeler(props: Props) {
  // Starts on, so no event is needed for the first display. Both directions count: an off and an
  // on take `cycle` from 0 to 2, and the changed key forces a remount even if React batches the
  // two updates.
  const [{ isOn, cycle }, setRender] = useState({ isOn: true, cycle: 0 });
  // The listener belongs to this component because it stays mounted while the modeler is off;
  // further down, it would be gone before the event that turns the modeler on.
  useLayoutEffect(() => {
    const listener = (event: Event) => {
      // A plain `Event`, or a `CustomEvent` created without a detail, yields null and changes
      // nothing.
      const detail: unknown = event instanceof CustomEvent ? event.detail : null;
      if (detail === null) return;
      const isOn = Boolean(readRecord(detail).render);
      // The count lets an off and an on in the same task take effect.
      setRender((last) => (isOn === last.isOn ? last : { isOn, cycle: last.cycle + 1 }));
    };
    // The target is the window, so one event reaches every mounted modeler on the page.
    addEventListener("render", listener);
    return () => removeEventListener("render", listener);
  }, []);
  return (
    isOn && (
      <DamagedModelBoundary key={cycle}>
        <FlowComponent {...props} />
      </DamagedModelBoundary>
    )
  );
}

/** Says that the host's model can't be drawn. The next cycle tries again, with whatever the host has then. */
class DamagedModelBoundary extends Component<{ children: ReactNode }, { hasFailed: boolean }> {
  /**
   * React calls this when a descendant throws while rendering. Nothing here resets the flag; a new
   * `cycle` key replaces the whole instance.
   */
  static getDerivedStateFromError = () => ({ hasFailed: true });

  override state = { hasFailed: false };

  override render() {
    if (!this.state.hasFailed) return this.props.children;
    return (
      <p className="damaged-model" role="alert">
        This diagram can't be shown, since its model is damaged.
      </p>
    );
  }
}

function FlowComponent({ host, root }: Props) {
  // The initializer runs at mount and not on later renders, so a configuration assigned afterwards
  // waits for the next cycle.
  const [{ editor, configuration }] = useState(() => {
    // The default is written back to the host, so later cycles find and reuse that same object.
    host.configuration ??= DefaultDrdModel.getConfiguration();
    return { editor: new DrdEditor(host), configuration: host.configuration };
  });
  if (!configuration) return null;
  return (
    <EditorContext value={editor}>
      <div className="qv-modeler drd-main">
        {Boolean(configuration.showBanner) && (
          <header className="header">
            <Icon name="orvessa_logo" className="orvessa_logo" />
          </header>
        )}
        <ModelerArea editor={editor} configuration={configuration} />
        <Tooltips root={root} />
      </div>
    </EditorContext>
  );
}

/** The toolbar, and below it the palette, the canvas and the properties panel. */
function ModelerArea(props: { readonly editor: DrdEditor; readonly configuration: DrdModelerConfig }) {
  const { editor, configuration } = props;
  // A new value discards the canvas subtree, but the collapsed and open states below survive,
  // since they are held outside the keyed element.
  const generation = useStore(editor.store, (state) => state.generation);
  const [isCollapsed, setCollapsed] = useState(false);
  const [isPanelOpen, setPanelOpen] = useState(false);
  // Points into the keyed subtree, so its element changes with `generation`; read `current` when
  // it is needed instead of keeping the element.
  const canvasWrapper = useRef<HTMLDivElement>(null);
  const hasToolbar = Boolean(configuration.toolbar);
  const hasBoth = hasToolbar && Boolean(configuration.showBanner);
  return (
    <div
      className={classNames(
        "drd-modeler-container drd-modeler-wrapper",
        hasBoth && "drdflow-banner-tool-height",
      )}
    >
      {hasToolbar && (
        <ToolbarComponent
          configuration={configuration}
          canvasWrapper={canvasWrapper}
          isPaletteCollapsed={isCollapsed}
          onTogglePalette={() => setCollapsed(!isCollapsed)}
        />
      )}
      <div className={classNames("drdflow-main-wrapper", hasToolbar && "drdflow-wrapper-calHeight")}>
        <Sidebar isCollapsed={isCollapsed} />
        <div key={generation} className={classNames("canvas-wrapper", isCollapsed && "maxWidth")}>
          <div ref={canvasWrapper} className={isPanelOpen ? "wrapper-width" : "canvas-width"}>
            {/* Without the mode here, a section that was stored as selected would cover its decisions. */}
            <ReactFlowProvider zIndexMode="manual">
              <Canvas onInlineDelete={() => setPanelOpen(false)} />
            </ReactFlowProvider>
          </div>
          <button
            type="button"
            className={classNames(
              "toggle-properties qv-icons",
              isPanelOpen ? "qv-icon-properties_open" : "qv-icon-properties_close drdCanvasAlign",
            )}
            aria-label="Properties"
            aria-expanded={isPanelOpen}
            data-tooltip="Properties"
            onClick={() => setPanelOpen(!isPanelOpen)}
          />
          <Property configuration={configuration} isOpen={isPanelOpen} />
        </div>
      </div>
    </div>
  );
}
