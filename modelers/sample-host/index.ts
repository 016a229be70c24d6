/*
 * Wires a page's buttons and status text to a modeler element that the caller has created.
 * Listeners and providers are registered first, then `initialize` starts the modeler; from there
 * on, clicks move the model between files and `processModelJSON`. The text in `state` is the
 * page's only record of unsaved changes.
 */
import { readJson } from "#base/json";
import type { ModelerConfig, ModelerElement } from "#modelers/frame";
import "./sample.css";

/**
 * The minimal host of the diagram modelers' sample pages: it configures the modeler, assigns a model, listens for
 * changes and reads the model back.
 */
export function hostModeler(
  modeler: ModelerElement,
  fileName: string,
  config?: Partial<ModelerConfig>,
): void {
  const showState = (text: string) => document.getElementById("state")?.replaceChildren(text);
  const onClick = (id: string, action: () => void) =>
    document.getElementById(id)?.addEventListener("click", action);

  modeler.addEventListener("load", () => showState(""));
  modeler.addEventListener("change", (event) => {
    const { data } = event as Event & { data: { isInitialState: boolean } };
    // The modeler itself says whether it is back at its initial state, so undoing every edit
    // clears the text again.
    showState(data.isInitialState ? "" : "Unsaved");
  });
  // The host's lists. A provider may also return a promise.
  modeler.registerNameSpaceProvider(() => [{ id: "claims", name: "claims", display_name: "Claims" }]);
  const models = ["Assess damage", "Pay out"].map((name, index) => ({ id: `${index + 1}`, name }));
  modeler.registerModelRepository({ listModels: async (kind) => (kind === "process" ? models : []) });
  // The caller's `config` is spread last, so `{ showHelp: true }` wins over the default here.
  modeler.initialize({
    showValidation: true,
    showExport: true,
    showImport: true,
    showTargetNameSpaceAsDropdown: true,
    showHelp: false,
    ...config,
  });

  onClick("open", () => {
    const input = Object.assign(document.createElement("input"), { type: "file", accept: ".json" });
    input.onchange = async () => {
      const file = input.files?.[0];
      if (!file) return;
      // `undefined` stands for unreadable text, because `null` is valid JSON. The open model stays
      // as it is in that case.
      const model = readJson(await file.text());
      if (model === undefined) showState(`${file.name} isn't valid JSON.`);
      else modeler.processModelJSON = model;
    };
    input.click();
  });
  onClick("save", () => {
    const json = JSON.stringify(modeler.processModelJSON, null, 2);
    const url = URL.createObjectURL(new Blob([json], { type: "application/json" }));
    Object.assign(document.createElement("a"), { href: url, download: fileName }).click();
    URL.revokeObjectURL(url);
    // The saved state becomes the new starting point.
    modeler.resetUndoRedo();
    showState("");
  });
  onClick("dark", () => document.body.classList.toggle("dark"));
}
