/*
 * Draws the toolbar and holds the one dialog that it can have open. A click creates a dialog
 * element from the current model and stores it in state, and closing it clears that state. Import
 * is the way back: its dialog checks the content with isDecisionTable and passes the new table to
 * updateDecisionModel. The host's options decide which buttons, separator and link appear.
 */
import { type ReactNode, useState } from "react";
import { filterHttpUrl } from "#base/sanitize";
import {
  DmnExportDialog,
  DmnImportDialog,
  DmnValidationDialog,
  loadExchange,
  usePreload,
} from "#modelers/kit";
import type { DecisionModelerConfig, ToolbarOptions } from "./configuration.ts";
import defaultHelpDocument from "./help/Decision_modeler_constructs_properties.pdf?url";
import type { DecisionTableJson } from "./model/decision-table-json.ts";
import { isDecisionTable, type Model } from "./model/model.ts";

interface Props {
  readonly model: Model;
  readonly configuration: DecisionModelerConfig;
  updateDecisionModel(json: DecisionTableJson): void;
}

const defaultOptions: ToolbarOptions = {
  showValidate: true,
  showExport: true,
  showImport: true,
  showHelp: true,
};

/** Validate, Export, Import and Help, with their dialogs. */
export function ToolbarComponent({ model, configuration, updateDecisionModel }: Props) {
  usePreload(loadExchange);
  // The stored element keeps the props from the click, so a later change of model or configuration
  // doesn't reach an open dialog.
  const [dialog, setDialog] = useState<ReactNode>();
  // A value such as true, null or undefined spreads to nothing below and leaves the defaults.
  const usersToolbarConfig = typeof configuration.toolbar === "object" && configuration.toolbar;
  // An option that the host sets to undefined still replaces its default, so showImport: undefined
  // hides Import. An empty help address falls back to the bundled PDF.
  const options = { ...defaultOptions, ...usersToolbarConfig };
  const common = { configuration, onClose: () => setDialog(undefined) };

  const openValidation = () => setDialog(<DmnValidationDialog {...common} model={model.getJson()} />);
  // Does nothing while the key, namespace or name is empty.
  const openExport = () => {
    const { key, namespace, name } = model.properties;
    if (key && namespace && name) setDialog(<DmnExportDialog {...common} model={model.getJson()} />);
  };
  const openImport = () =>
    setDialog(<DmnImportDialog {...common} isModel={isDecisionTable} onImport={updateDecisionModel} />);

  const buttons = [
    {
      title: "Validate",
      cssClass: "qv-icon-action_validate",
      show: options.showValidate,
      run: openValidation,
    },
    { title: "Export", cssClass: "qv-icon-action_export", show: options.showExport, run: openExport },
    { title: "Import", cssClass: "qv-icon-action_import", show: options.showImport, run: openImport },
  ].filter(({ show }) => show);
  return (
    <div className="decision-toolbar">
      {buttons.map(({ title, cssClass, run }) => (
        <button key={title} type="button" {...iconProps(title, cssClass)} onClick={run} />
      ))}
      {Boolean(options.showImport || options.showExport) && <hr className="toolbar-separator" />}
      {Boolean(options.showHelp) && (
        <a
          {...iconProps("Help", "qv-icon-help")}
          href={filterHttpUrl(options.helpDocumentUrl || defaultHelpDocument) || undefined}
          target="_blank"
          rel="noopener noreferrer"
        />
      )}
      {dialog}
    </div>
  );
}

/**
 * The buttons and the link have no text, so the title serves as their accessible name as well as
 * their tooltip.
 */
const iconProps = (title: string, cssClass: string) => ({
  className: `toolbar-icon qv-icons ${cssClass}`,
  "aria-label": title,
  "data-tooltip": title,
});
