/** Export, import and validation through the decision service, for tables and requirement diagrams alike. */
import { useState } from "react";
import { readList, readRecord, readText } from "#base/json";
import { failure, type Result, success } from "#base/result";
import { Dialog } from "../controls/dialog.tsx";
import { ExportDialog } from "./export-dialog.tsx";
import { ImportDialog } from "./import-dialog.tsx";
import type { BodyReader, Endpoint } from "./model-services.ts";
import { type IssueRow, ValidationDialog } from "./validation-dialog.tsx";

/** A function is called for each request. */
type Setting<Value> = Value | (() => Value | undefined) | undefined;
type HeaderMap = Readonly<Record<string, string>>;

/**
 * Import and export share the conversion settings. Without a URL, the request fails with a message
 * before anything is sent.
 */
export interface DmnServiceConfig {
  readonly conversionURL?: Setting<string>;
  readonly beforeConversionRequest?: Setting<HeaderMap>;
  readonly validationURL?: Setting<string>;
  readonly beforeValidationRequest?: Setting<HeaderMap>;
}

interface Props {
  readonly configuration: DmnServiceConfig;
  onClose(): void;
}

/** Replace the title and the label of the button that closes the dialog. */
interface OwnTexts {
  readonly title: string;
  readonly close: string;
}

interface OwnImportTexts extends OwnTexts {
  /** The label of the button that chooses a file. */
  readonly fileLabel: string;
}

interface ExportProps extends Props {
  readonly model: { readonly key: string };
  /** Shown as JSON in place of `model`. */
  readonly payload?: object;
  readonly texts?: OwnTexts;
}

interface ImportProps<Model> extends Props {
  readonly texts?: OwnImportTexts;
  /** Also takes files that end with .xml alone. */
  readonly takesXml?: boolean;
  /** Whether the converted model is one that the modeler can show. */
  isModel(content: unknown): content is Model;
  /** Called before `onClose`. */
  onImport(model: Model): void;
}

/**
 * Ends with a space because the import dialog puts the reason directly behind it.
 */
const ERROR_MSG = "Error while processing the DMN XML file: ";

/**
 * Passing `editableAs` turns both texts into editable fields and keeps the dialog open after a
 * download. A model with the key "loan" is saved as "loan.dmn", one with an empty key as
 * "model.dmn". The caller's texts are spread last, so they win over the defaults.
 */
export const DmnExportDialog = (props: ExportProps) => (
  <ExportDialog
    model={props.model}
    payload={props.payload}
    endpoint={conversionEndpoint(props.configuration)}
    fileName={`${props.model.key || "model"}.dmn`}
    texts={{
      title: "DMN for payload",
      tabs: { json: "Model JSON", xml: "Model XML" },
      tabLabels: { json: "Model json", xml: "Model xml" },
      copy: { json: "Copy to clipboard", xml: "Copy to clipboard" },
      copyTooltips: { json: "Copy the content as JSON", xml: "Copy the content as Base64 XML" },
      download: "Download",
      loading: "In progress...",
      failed: "Unable to load the DMN XML.",
      ...props.texts,
    }}
    editableAs={{ json: "Model json data", xml: "Model xml data" }}
    onClose={props.onClose}
  />
);

/** After an import, lists what the converter left out or changed, if anything. */
export function DmnImportDialog<Model>(props: ImportProps<Model>) {
  const { configuration, takesXml, isModel, onImport, onClose } = props;
  // Only for the messages; the check of the file name below has to agree with it. "rules.dmn" and
  // "rules.dmn.xml" pass either way, "rules.xml" only with `takesXml`.
  const extensions = takesXml ? ".dmn or .xml" : ".dmn or .dmn.xml";
  const [warnings, setWarnings] = useState<string[]>([]);
  // The answer is a result inside the result of `postModel`. A refusal that can be explained is
  // returned as a failure value, which `postModel` passes on as a readable answer and `onImport`
  // below unpacks. Returning `undefined` instead leaves the wording to `postModel`, for example
  // "The service answered 500." for an error with an empty body.
  const readAnswer: BodyReader<Result<{ model: Model; warnings: string[] }>> = (body, ok, text) => {
    if (!ok) return text === "" ? undefined : failure(describeRefusal(text));
    if (body === undefined) return undefined;
    const { modelContent } = readRecord(body);
    return isModel(modelContent)
      ? success({ model: modelContent, warnings: readWarnings(body) })
      : failure("The file holds no model that can be shown here.");
  };
  // By now the model has been handed over, so closing this list only ends the dialog.
  if (warnings.length > 0) {
    return (
      <Dialog title="What the import changed" onClose={onClose}>
        <ul className="import-warnings">
          {warnings.map((warning) => (
            <li key={warning}>{warning}</li>
          ))}
        </ul>
      </Dialog>
    );
  }
  return (
    <ImportDialog
      endpoint={conversionEndpoint(configuration)}
      readAnswer={readAnswer}
      accept=""
      hasAddIcon
      texts={{
        title: "Import a decision model",
        prompt: `Please browse for or drop a DMN XML definition with an ${extensions} extension`,
        note: `Drag and drop ${extensions} files to upload or click on the icon below`,
        fileLabel: "Upload files",
        errorHeading: ERROR_MSG,
        close: "Cancel",
        ...props.texts,
      }}
      check={async (_envelope, { name }) =>
        (takesXml ? /\.(dmn|xml)$/i : /\.dmn(\.xml)?$/i).test(name)
          ? undefined
          : `Invalid file name, only ${extensions} files are supported`
      }
      onImport={(answer) => {
        // A returned reason is shown in the import dialog, which then goes on to the next dropped
        // file, if there is one.
        if (!answer.ok) return answer.reason;
        onImport(answer.data.model);
        // Setting warnings swaps the import form for the list on the next render, so `onClose` has
        // to wait until the user closes that list.
        if (answer.data.warnings.length > 0) setWarnings(answer.data.warnings);
        else onClose();
        return undefined;
      }}
      onClose={onClose}
    />
  );
}

/**
 * Issues from this service carry no name and all count as critical, so the first column stays
 * blank. The table's header is there from the start, even while the check runs.
 */
export const DmnValidationDialog = ({
  configuration,
  model,
  onClose,
}: Props & { readonly model: object }) => (
  <ValidationDialog
    model={model}
    endpoint={endpoint(configuration.validationURL, configuration.beforeValidationRequest)}
    readAnswer={readIssues}
    hasEmptyTable
    texts={{
      title: "Validation results",
      noIssues: "No errors detected.",
      loading: "Checking the model",
      failed: "The model couldn't be checked.",
    }}
    onClose={onClose}
  />
);

const conversionEndpoint = (configuration: DmnServiceConfig) =>
  endpoint(configuration.conversionURL, configuration.beforeConversionRequest);

/**
 * Returns a function so that the settings are read when `postModel` calls it, not when the dialog
 * renders. A retry therefore asks the host's functions again and gets fresh headers.
 */
const endpoint =
  (address: Setting<string>, headers: Setting<HeaderMap>): Endpoint =>
  () => {
    const url = typeof address === "function" ? address() : address;
    if (!url) return failure("Decision model APIs are not configured");
    // A function that returns null counts as one without headers.
    return success({ url, headers: (typeof headers === "function" ? headers() : headers) ?? undefined });
  };

/** Issues come with any status. Only a success with an empty list or no body says that there are none. */
const readIssues: BodyReader<IssueRow[]> = (body, ok, text) => {
  // An empty body becomes an empty list, which the next line accepts or rejects by status: 200
  // with no body means no issues, 500 with no body is a failure, and 400 with two entries lists
  // both.
  const issues: unknown = text === "" ? [] : body;
  if (!Array.isArray(issues) || (!ok && issues.length === 0)) return undefined;
  return issues.map((issue) => ({
    name: "",
    description: readText(readRecord(issue).problemDescription),
    isWarning: false,
  }));
};

/**
 * Entries without a description are dropped. If none remain, the import closes as if there had
 * been no warnings.
 */
const readWarnings = (body: unknown): string[] =>
  readList(readRecord(body).warnings)
    .map((warning) => readText(readRecord(warning).defaultDescription))
    .filter(Boolean);

/** The service passes on schema errors, which start with "cvc". Two of them are put in plain words. */
function describeRefusal(body: string): string {
  // Cuts off what precedes the schema error: in "Parse error: cvc-type" the text from index 13 on
  // is examined. Without "cvc", `indexOf` gives -1, which is raised to 0, so the whole body is
  // examined. A body that matches neither phrase is returned uncut.
  const schemaError = body.slice(Math.max(0, body.indexOf("cvc")));
  if (schemaError.includes(" is not a valid value")) return "Key is not available in the imported model";
  if (schemaError.includes("enumeration"))
    return "Rule hit policy in the imported model is not supported on the decision modeler";
  return body;
}
