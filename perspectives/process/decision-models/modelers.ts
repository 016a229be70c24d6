import { type JsonRecord, readRecord, readText } from "#base/json";
import { type DecisionTableJson, defineDecisionModeler } from "#modelers/decision";
import { DefaultDrdModel, defineDrdModeler, isDrdJson } from "#modelers/drd";
import type { Editor, Modeler, MountOptions } from "#perspectives/process/models";
import { loadModelNamespaces } from "#perspectives/process/services";
import { appContext } from "#shell/context";
import { embeddableHeaders, embeddableUrl } from "#shell/net";
import {
  conversionPath,
  decisionKind,
  decisionList,
  editedDecision,
  isDiagram,
  validationPath,
} from "./decision-kind.ts";
import { showIssues } from "./decision-requests.ts";
import { loadTables } from "./referable-tables.tsx";

export const decisionEditor: Editor = {
  kind: decisionKind,
  list: decisionList,
  listName: "Decision Models",
  validationPath,
  canSave: ({ process }) => process.allow_decision_model_save !== false,
  nameOf: (json) =>
    readText(json.name) || readText(json.key) || (isDiagram(json) ? "New diagram" : "New decision table"),
  mount: mountModeler,
  close: editedDecision.close,
};

interface Mounted extends Omit<Modeler, "showIssues"> {
  /** The model without text that is still being typed. */
  current(): JsonRecord;
}

/** Shows a model in the element of its kind. */
async function mountModeler(place: HTMLElement, json: JsonRecord, options: MountOptions): Promise<Modeler> {
  const { onChange, signal } = options;
  const { element, current, read } = await (isDiagram(json) ? mountDiagram : mountTable)(
    place,
    json,
    options,
  );
  // Work on a new table begins with its properties.
  if (!isDiagram(json) && readText(json.id) === "")
    element.shadowRoot?.querySelector<HTMLElement>(".decision-model-properties input")?.focus();
  const remove = () => element.remove();
  if (signal.aborted) remove();
  signal.addEventListener("abort", remove);
  element.addEventListener("change", () => onChange(true, current()), { signal });
  // Typed text raises `change` only when its field is left, which a reload doesn't do.
  element.addEventListener(
    "input",
    (event) => event.composedPath().some((node) => node instanceof HTMLDialogElement) || onChange(true),
    { signal },
  );
  return {
    element,
    showIssues,
    read() {
      // A field commits its text when it loses the focus.
      const field = element.shadowRoot?.activeElement;
      if (field instanceof HTMLElement) {
        field.blur();
        field.focus({ preventScroll: true });
      }
      return read();
    },
  };
}

async function mountTable(
  place: HTMLElement,
  json: JsonRecord,
  { onChange, signal }: MountOptions,
): Promise<Mounted> {
  await defineDecisionModeler();
  const element = document.createElement("decision-modeler");
  const showNamespaceAsDropdown = hasNamespaceList();
  element.configuration = {
    ...conversion(signal),
    // The app's bar has the button.
    toolbar: { showValidate: false },
    modelProperties: { showNamespaceAsDropdown },
    // On the page's body, its window would cover the app's dialogs.
    expressionPopoverConfig: { container: ":has(> decision-modeler)" },
  };
  place.append(element);
  try {
    element.decisionModel = json as unknown as DecisionTableJson;
  } catch (error) {
    // It shows an empty table.
    element.remove();
    throw error;
  }
  if (showNamespaceAsDropdown) decisonPropertiesRef?.component.registerNameSpaceProvider(loadModelNamespaces);
  const identityOf = () => `${element.decisionModel?.id} ${element.decisionModel?.key}`;
  const opened = identityOf();
  // An import raises no event. It shows in the id and key when its dialog returns the focus to the toolbar.
  element.shadowRoot?.addEventListener(
    "focusin",
    ({ target }) =>
      target instanceof HTMLButtonElement && identityOf() !== opened && onChange(true, current()),
    { signal },
  );
  const current = () => readRecord(element.decisionModel);
  return {
    element,
    current,
    read() {
      element.applyExpressions();
      return current();
    },
  };
}

async function mountDiagram(
  place: HTMLElement,
  json: JsonRecord,
  { signal }: MountOptions,
): Promise<Mounted> {
  if (!isDrdJson(json)) throw new Error("A diagram needs a list of edges, and a position for each node.");
  await defineDrdModeler();
  const element = document.createElement("drd-modeler");
  const defaults = DefaultDrdModel.getConfiguration();
  element.configuration = {
    ...defaults,
    ...conversion(signal),
    toolbarItems: { ...defaults.toolbarItems, showValidate: false },
    modelProperties: { showNamespaceAsDropdown: hasNamespaceList(), showDecisionAsDropdown: true },
  };
  element.registerNameSpaceProvider = loadModelNamespaces;
  element.registerDecisionTableProvider = loadTables;
  element.drdModel = json;
  place.append(element);
  const current = () => readRecord(element.drdModel);
  return { element, current, read: current };
}

const hasNamespaceList = (): boolean => appContext().config.process.namespaces_dropdown === true;

function conversion(signal: AbortSignal) {
  const headers = embeddableHeaders(signal);
  return {
    conversionURL: () => embeddableUrl(conversionPath),
    beforeConversionRequest: () => headers,
  };
}
