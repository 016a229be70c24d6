/*
 * Renders the toolbar and the one dialog that it can have open. A click on an item builds the
 * dialog as an element and stores it in state, so its props are those of the moment of the click
 * and later renders don't refresh them. Closing puts `undefined` back. The items come from a
 * constant table, filtered by the host's switches; the menu button is outside that table and shows
 * regardless.
 */
import { type MouseEvent, type ReactNode, type RefObject, useState } from "react";
import {
  Dialog,
  DmnExportDialog,
  DmnImportDialog,
  DmnValidationDialog,
  loadExchange,
  usePreload,
} from "#modelers/kit";
import type { DrdModelerConfig } from "./configuration.ts";
import { useEditor } from "./editor.ts";
import { isDrdJson } from "./model/drd-json.ts";
import { exportPayload } from "./model/export-payload.ts";

interface Props {
  readonly configuration: DrdModelerConfig;
  /** Its size goes into the export. */
  readonly canvasWrapper: RefObject<HTMLElement | null>;
  /**
   * The parent holds this state. The menu button only asks for a change through `onTogglePalette`,
   * and reports the state as `aria-expanded`.
   */
  readonly isPaletteCollapsed: boolean;
  onTogglePalette(): void;
}

/** Each item is shown while its switch in `toolbarItems` is on. */
const TOOLBAR_CONFIG = {
  items: [
    {
      type: "button",
      title: "Export the model",
      cssClass: "qv-icon-action_export toolbar-icon",
      ariaLabel: "Export Model",
      actionName: "Export",
      switch: "showExport",
    },
    {
      type: "button",
      title: "Import the model",
      cssClass: "qv-icon-action_import toolbar-icon",
      ariaLabel: "Import Process",
      actionName: "Import",
      switch: "showImport",
    },
    {
      type: "button",
      title: "Validate the model",
      cssClass: "qv-icon-action_validate toolbar-icon",
      ariaLabel: "Validate",
      actionName: "Validate",
      switch: "showValidate",
    },
    { type: "separator", cssClass: "toolbar-separator", ariaLabel: "Separator", switch: "showValidate" },
    {
      type: "help",
      title: "Help",
      cssClass: "qv-icon-help toolbar-icon",
      ariaLabel: "Help",
      actionName: "Help",
      switch: "showHelp",
    },
  ],
} as const;

export function ToolbarComponent({
  configuration,
  canvasWrapper,
  isPaletteCollapsed,
  onTogglePalette,
}: Props) {
  const editor = useEditor();
  usePreload(loadExchange);
  const [dialog, setDialog] = useState<ReactNode>();
  const onClose = () => setDialog(undefined);
  const common = { configuration, onClose };
  // The names are those of the table's items. An item with another `actionName` fails to compile
  // at the call below until it is added here, and it needs a case of its own.
  const dialogFor = (actionName: "Export" | "Import" | "Validate" | "Help") => {
    switch (actionName) {
      case "Export": {
        // Measured at the click, so the export has the canvas size of that moment. Without a
        // mounted wrapper, both sizes are 0.
        const { clientWidth: width = 0, clientHeight: height = 0 } = canvasWrapper.current ?? {};
        // The state is read directly and not through a hook: only the click needs it, and the
        // toolbar needn't render again at each edit. It serves as the diagram too, since it holds
        // the nodes and edges.
        const payload = exportPayload(editor.state.modelerProperties, editor.state, { width, height });
        return (
          <DmnExportDialog
            {...common}
            texts={{ title: "Payload", close: "Close" }}
            model={editor.model}
            payload={payload}
          />
        );
      }
      // `isDrdJson` is handed over as the test for a model; it refuses, for example, nodes whose
      // positions are strings.
      case "Import":
        return (
          <DmnImportDialog
            {...common}
            texts={{ title: "Import a modal", close: "Close", fileLabel: "Import modal" }}
            takesXml
            isModel={isDrdJson}
            onImport={(model) => editor.importModel(model)}
          />
        );
      case "Validate":
        return <DmnValidationDialog {...common} model={editor.model} />;
      case "Help":
        return <HelpDialog onClose={onClose} />;
    }
  };
  // Called in the capture phase, so that a handler inside the dialog can't stop the click before
  // it gets here. The target itself has to be the backdrop; a click on something within it leaves
  // the dialog open.
  const closeOnOverlay = ({ target }: MouseEvent) => {
    if (target instanceof Element && target.matches(".modal-backdrop")) onClose();
  };
  // Without `toolbarItems` no item is shown. The separator has the same switch as Validate, so the
  // two come and go together.
  const items = TOOLBAR_CONFIG.items.filter((item) => configuration.toolbarItems?.[item.switch]);
  // Labels serve as React keys below, so they have to differ between items.
  return (
    <div className="toolbar-container" onClickCapture={closeOnOverlay}>
      <div className="toolbar-item">
        <button
          type="button"
          id="hamburgerMenuImage"
          className="qv-icons qv-icon-action_hamburger toggle-palette-section-image side-panels-opened"
          aria-label="Menu"
          aria-expanded={!isPaletteCollapsed}
          data-tooltip="Menu"
          onClick={onTogglePalette}
        />
      </div>
      <div className="toolbar-header">
        {items.map((item) =>
          item.type === "separator" ? (
            <hr key={item.ariaLabel} className={item.cssClass} />
          ) : (
            <button
              key={item.ariaLabel}
              type="button"
              id={item.type === "help" ? "help-button" : undefined}
              className={`qv-icons ${item.cssClass}`}
              aria-label={item.ariaLabel}
              data-tooltip={item.title}
              onClick={() => setDialog(dialogFor(item.actionName))}
            />
          ),
        )}
      </div>
      {dialog}
    </div>
  );
}

/**
 * Each row is an action, then its mouse and its keyboard gesture. This is only text: a gesture
 * that changes in the editor has to be changed here as well. The action is also the row's key and
 * so must be unique.
 */
const gestures = [
  ["Select", "Click", "Tab, then Enter"],
  [
    "Add a decision",
    "Drag it from the palette into a section",
    "Select a section, then Enter in the palette",
  ],
  ["Rename", "Double-click", "F2; Tab ends the edit"],
  ["Move", "Drag within its section", "Arrow keys"],
  ["Connect", "Drag its arrow icon to the decision that requires it", "C, Tab to that decision, then Enter"],
  ["Resize a section", "Select it and drag a corner", "Select it, then arrow keys"],
  ["Delete", "Click its delete icon", "Delete"],
] as const;

/**
 * The action is a row header, so that a screen reader can announce it together with either
 * gesture.
 */
const HelpDialog = ({ onClose }: { onClose(): void }) => (
  <Dialog title="DRD Modeler" onClose={onClose}>
    <table className="drd-help">
      <thead>
        <tr>
          <th>Action</th>
          <th>Mouse</th>
          <th>Keyboard</th>
        </tr>
      </thead>
      <tbody>
        {gestures.map(([action, mouse, keyboard]) => (
          <tr key={action}>
            <th scope="row">{action}</th>
            <td>{mouse}</td>
            <td>{keyboard}</td>
          </tr>
        ))}
      </tbody>
    </table>
  </Dialog>
);
