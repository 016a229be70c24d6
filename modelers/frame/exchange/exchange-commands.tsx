/*
 * Builds the commands that check, export and import a model, and wires their dialogs to the
 * modeler. Each dialog gets an endpoint, mostly with a reader that turns the service's answer into
 * typed data, and callbacks that act on the modeler. Issues from the validation, from an import or
 * from the host become rows in the same way, and choosing a row leads to its shape. A dialog and a
 * notice are closed by different calls, so the shared list props take theirs from the caller.
 */
import { readRecord, readText, storedValue } from "#base/json";
import { success } from "#base/result";
import type { Command } from "#diagram/editor";
import type { DiagramJson } from "#diagram/shapes";
import {
  type BodyReader,
  type Endpoint,
  ExportDialog,
  ImportDialog,
  type IssueRow,
  IssuesDialog,
  type ModelEnvelope,
  postModel,
  ValidationDialog,
} from "#modelers/kit";
import type { Modeler } from "../modeler.ts";
import { labelOf } from "../shape-label.ts";
import { defaultPaths } from "./service-paths.ts";
import {
  describeFileIssues,
  type Issue,
  readIssues,
  readValidationAnswer,
  replacePropertyText,
} from "./validation-issue.ts";

/** The commands that open the validation, export and import dialogs. */
export const exchangeCommands = (modeler: Modeler): Command[] => [
  {
    id: "validate",
    label: "Validate",
    isViewOnly: true,
    canRun: () => true,
    run: () => openValidation(modeler),
  },
  {
    id: "exportModel",
    label: "Export",
    isViewOnly: true,
    canRun: () => true,
    run: () => openExport(modeler),
  },
  { id: "importProcess", label: "Import", canRun: () => true, run: () => openImport(modeler) },
];

/** Lists issues that the host or an import has found. */
export function openIssues(modeler: Modeler, issues: readonly Issue[], title?: string): void {
  const props = issueListProps(modeler, () => modeler.closeNotice(), title);
  modeler.openNotice(<IssuesDialog {...props} issues={issueRows(modeler, issues)} />);
}

function openValidation(modeler: Modeler): void {
  modeler.openDialog(
    <ValidationDialog
      {...issueListProps(modeler, () => modeler.closeDialog())}
      model={modeler.getModel() ?? {}}
      endpoint={endpointOf(modeler, "validateProcessModel")}
      readAnswer={(body, ok, text) => {
        // An answer that can't be read stays `undefined`, while an empty list is truthy and
        // becomes an empty list of rows. This keeps "couldn't be checked" apart from "no
        // problems".
        const issues = readValidationAnswer(body, ok, text);
        return issues && issueRows(modeler, issues);
      }}
    />,
  );
}

function openExport(modeler: Modeler): void {
  // Leaves a sub-process before the model is read. The check spares a modeler that already shows
  // the whole model the call to `edit`.
  if (modeler.getCurrentModelId() !== modeler.getModelId()) modeler.edit(modeler.getModelId());
  const model = withNamespaceId(modeler.getModel() ?? {});
  // Serves the title and the file name. Only the file name loses its spaces: "Order to pay" is
  // exported as "Ordertopay" plus the suffix of the modeler's kind.
  const name = readText(model.properties?.name);
  modeler.openDialog(
    <ExportDialog
      model={model}
      endpoint={endpointOf(modeler, "convertJsonToBPMNXml")}
      fileName={name.replaceAll(" ", "") + modeler.kind.xml.exportSuffix}
      texts={{
        title: `Export ${name || "the model"}`,
        tabs: { json: "JSON", xml: "XML" },
        copy: { json: "Copy", xml: "Copy as Base64" },
        download: "Download XML",
        loading: "Converting the model",
        failed: "The model couldn't be converted.",
      }}
      onClose={() => modeler.closeDialog()}
    />,
  );
}

function openImport(modeler: Modeler): void {
  const { language, importExtensions } = modeler.kind.xml;
  // Gives a text both when the request fails and when the service reports issues. `undefined`
  // comes back only after an answer with an empty list.
  const validate = async (envelope: ModelEnvelope, _file: File, signal: AbortSignal) => {
    const endpoint = endpointOf(modeler, "validateProcessModel");
    const outcome = await postModel(endpoint, envelope, readValidationAnswer, signal);
    if (!outcome.ok) return outcome.reason;
    return outcome.data.length > 0 ? describeFileIssues(outcome.data) : undefined;
  };
  modeler.openDialog(
    <ImportDialog
      endpoint={endpointOf(modeler, "importProcessModelXml")}
      readAnswer={readImportedModel}
      accept={importExtensions}
      texts={{
        title: "Import a model",
        prompt: `Choose a ${language} file, or drop it here`,
        note: "The imported model replaces the current one. This can't be undone.",
        fileLabel: `${language} file`,
      }}
      check={validate}
      onImport={({ model, warnings }) => {
        // `replace` gives a reason when it refuses the model. That reason goes back to the dialog,
        // which is then left open; only a model that was taken closes it and brings up the
        // warnings.
        const refusal = modeler.replace(model);
        if (refusal !== undefined) return refusal;
        modeler.closeDialog();
        if (warnings.length > 0) openIssues(modeler, warnings, "What the import changed");
        return undefined;
      }}
      onClose={() => modeler.closeDialog()}
    />,
  );
}

/**
 * Returns a function, so the address and headers are read from the modeler when the endpoint is
 * called and not when the dialog opens.
 */
const endpointOf =
  (
    modeler: Modeler,
    service: "validateProcessModel" | "convertJsonToBPMNXml" | "importProcessModelXml",
  ): Endpoint =>
  () => {
    const isValidation = service === "validateProcessModel";
    // `||` lets an empty address fall back to the default path as well as a missing one. Export
    // and import share the default for conversions. Spreading `false` adds nothing, so only the
    // validation names a content type here.
    return success({
      url: modeler.endpoints[service] || defaultPaths()[isValidation ? "validation" : "conversion"],
      headers: modeler.endpoints.headers,
      ...(isValidation && { contentType: "application/json;charset=utf-8" }),
    });
  };

/** Some services answer with the model itself instead of an envelope. */
const readImportedModel: BodyReader<{ model: object; warnings: Issue[] }> = (body, ok) => {
  // With `{ modelContent: { childShapes: [] }, warnings: [] }` the inner record is the model; with
  // a bare `{ childShapes: [] }` the body itself is. Warnings are read from the outer record in
  // both cases. Without `childShapes`, or after a failed response, there is no model.
  const model = readRecord(readRecord(body).modelContent ?? body);
  return ok && "childShapes" in model
    ? { model, warnings: readIssues(readRecord(body).warnings) }
    : undefined;
};

/** The model may hold the host's whole namespace record; services expect its id. */
function withNamespaceId(model: DiagramJson): DiagramJson {
  // A stored record such as `{ id: "a", name: "b" }` is sent as "a". The model and its properties
  // are copied for this, so the object passed in keeps its record; without an id it is returned as
  // it is.
  const { id } = readRecord(storedValue(model.properties?.process_namespace));
  return id === undefined ? model : { ...model, properties: { ...model.properties, process_namespace: id } };
}

type ShapeIssueRow = IssueRow & { readonly shapeId: string };

/**
 * The name falls back in steps: the issue's own, the label of the shape it points to, and the
 * kind's subject when no such shape is found.
 */
const issueRows = (modeler: Modeler, issues: readonly Issue[]): ShapeIssueRow[] =>
  issues.map(({ shapeId, name, description, isWarning }) => {
    const shape = modeler.getChildShapeByResourceId(shapeId);
    return {
      shapeId,
      name: name || (shape ? labelOf(shape) : modeler.kind.subject),
      description: replacePropertyText(description),
      isWarning,
    };
  });

/**
 * `openIssues` may pass `undefined` as the title, which selects the default here too.
 */
const issueListProps = (modeler: Modeler, onClose: () => void, title = "Problems in the model") => ({
  texts: {
    title,
    noIssues: "No problems were found.",
    loading: "Checking the model",
    failed: "The model couldn't be checked.",
  },
  // Closes the list first, so that it doesn't cover the shape that is then shown.
  onSelect({ shapeId }: ShapeIssueRow) {
    onClose();
    modeler.navigateTo(shapeId);
  },
  onClose,
});
