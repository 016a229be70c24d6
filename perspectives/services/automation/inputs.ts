/** Resolves a step's mappings: literals, session placeholders, and references to other steps. */
import { type JsonRecord, readList, readRecord, readText, textOrJson } from "#base/json";
import { failure, success } from "#base/result";
import type { ContentObject } from "#content/objects";
import { contentAddress } from "#content/publications";
import { readVariables, type WorkflowVariable } from "#content/variables";
import { appContext } from "#shell/context";
import { isPlatformAddress } from "#shell/net";
import { castAnswer, castValue, encrypted, putTokenInVariable } from "./conversion.ts";
import {
  downloadStorageFile,
  jsonFile,
  objectFile,
  readCaptureFileInput,
  readCmsContent,
  readCmsFile,
  readCmsObject,
  readTiffDetails,
} from "./readers.ts";
import {
  literalText,
  readStepReference,
  type StepReference,
  sessionNameOf,
  userInputText,
} from "./references.ts";
import { andThen, type StepResult, type StepRun } from "./step-run.ts";
import { type AutomationStep, hasSucceeded, type ResolvedInput, type VariableMapping } from "./steps.ts";

/** The file that a mapping names. A literal or a user input is the id of a content object. */
export async function resolveFile(run: StepRun, { value }: VariableMapping): Promise<StepResult<File>> {
  const reference = referenceIn(value);
  if (!reference) {
    const id = literalText(value).trim();
    return id ? readCmsFile(run, id) : failure(noInputFile);
  }
  const { service, variable, extra } = reference;
  if (service === "cms") {
    if (variable === "currentId") return andThen(currentObject(run), ({ id }) => readCmsFile(run, id));
    if (variable !== "json") return readCmsFile(run, variable);
    return andThen(readCurrentObject(run), (object) => success(objectFile(object)));
  }
  return andThen(referredStep(run, reference), (step) => {
    const { result, fileName } = step;
    if (service === "css" && variable === "blobId") {
      const href = readText(readRecord(readRecord(firstEntry(result)._links).download).href);
      if (href) return downloadStorageFile(run, fileName, href);
      return andThen(fileIdOf(step, reference), (id) => downloadStorageFile(run, fileName, blobAddress(id)));
    }
    if (isFileId(reference)) return andThen(fileIdOf(step, reference), (id) => readCaptureFileInput(run, id));
    if (isWholeAnswer(reference)) return success(jsonFile(result, `${service}_response.json`));
    return andThen(instanceVariable(step, reference), ({ value }) =>
      variableFile(run, variable, textOrJson(value), extra),
    );
  });
}

export const noInputFile = "The step has no input file.";

/** The file that an instance variable names; `extra` says how. */
async function variableFile(
  run: StepRun,
  name: string,
  text: string,
  extra: string,
): Promise<StepResult<File>> {
  switch (extra) {
    case "css":
      return downloadStorageFile(run, "", blobAddress(text));
    case "url":
      return isPlatformAddress(text)
        ? downloadStorageFile(run, "", text)
        : failure(`The variable ${name} holds no address of the platform: ${text}`);
    case "cms":
      return readCmsFile(run, text);
    case "capture":
      return readCaptureFileInput(run, text);
    case "text":
      return success(new File([text], `${name}.txt`, { type: "text/plain" }));
    case "tiffDetails":
      return andThen(readTiffDetails(run, text), (details) =>
        success(jsonFile(details, "tiff_info.json", "")),
      );
    default:
      return failure(`Say what the variable ${name} holds: css, url, cms, capture, text or tiffDetails.`);
  }
}

/** The value of a mapping, in the mapping's type. */
export async function resolveValue(
  run: StepRun,
  mapping: VariableMapping,
): Promise<StepResult<ResolvedInput>> {
  const cast = (found: unknown) => castValue(found, mapping);
  const reference = referenceIn(mapping.value);
  if (!reference) {
    const name = sessionNameOf(mapping.value);
    if (name === "token") return putTokenInVariable(appContext().token, mapping);
    if (name === "userInput") return cast(userInputText(mapping.value));
    const isOfContext = name === "tenantId" || name === "userName" || name === "baseUrl" || name === "cssUrl";
    return cast(isOfContext ? appContext()[name] : mapping.value);
  }
  const { service, variable, extra } = reference;
  if (service === "cms") {
    if (variable === "currentId") return andThen(currentObject(run), ({ id }) => cast(id));
    if (variable === "currentFileName") {
      const content = andThen(currentObject(run), (object) => readCmsContent(run, object));
      return andThen(content, ({ name }) => cast(name));
    }
    const object = variable === "json" ? readCurrentObject(run) : readCmsObject(run, variable);
    return andThen(object, (json) => castAnswer("CMS result", json, mapping));
  }
  return andThen(referredStep(run, reference), (step) => {
    const { result, fileName } = step;
    if (isFileId(reference)) return andThen(fileIdOf(step, reference), cast);
    if (service !== "workflow" && variable === "currentFileName") return cast(fileName);
    if (isWholeAnswer(reference)) return castAnswer(`${serviceNames.get(service)} result`, result, mapping);
    return andThen(instanceVariable(step, reference), ({ value, encryption }) => {
      if (extra !== "tiffDetails")
        return andThen(cast(value), (input) => success(encryption ? encrypted(input) : input));
      return andThen(readTiffDetails(run, textOrJson(value)), (details) =>
        castAnswer("JSON output", details, mapping),
      );
    });
  });
}

/** The placeholders of the current object are short for references to the content service. */
function referenceIn(value: string): StepReference | null {
  const name = sessionNameOf(value);
  const isOfObject = name === "currentId" || name === "currentFileName";
  return isOfObject ? { index: -1, service: "cms", variable: name, extra: "" } : readStepReference(value);
}

const isFileId = ({ service, variable }: StepReference): boolean =>
  (service === "css" && variable === "blobId") || (service === "capture" && variable === "fileId");

/** The id that the storage or the capture service has given to the file of a step. */
function fileIdOf(
  { result }: AutomationStep,
  { index, service, variable }: StepReference,
): StepResult<string> {
  const id = readText((service === "css" ? firstEntry(result) : readRecord(result)).id);
  return id ? success(id) : failure(`The result of step ${index} has no ${variable}.`);
}

const isWholeAnswer = ({ service, variable, extra }: StepReference): boolean =>
  service !== "workflow" || (variable === "json" && extra === "");

const currentObject = ({ object }: StepRun): StepResult<ContentObject> =>
  object
    ? success(object)
    : failure("There is no current object. Start the automation from a row of the library.");

const readCurrentObject = (run: StepRun) => andThen(currentObject(run), ({ id }) => readCmsObject(run, id));

const serviceNames = new Map([
  ["css", "CSS"],
  ["vigilor", "Vigilor"],
  ["capture", "Capture"],
  ["workflow", "Workflow"],
]);

function referredStep({ steps }: StepRun, { index, service }: StepReference): StepResult<AutomationStep> {
  if (!serviceNames.has(service)) return failure(`A reference can't name the service ${service}.`);
  const step = steps[index];
  return step && hasSucceeded(step) ? success(step) : failure(`Step ${index} has no result.`);
}

function instanceVariable(
  { result }: AutomationStep,
  { index, variable }: StepReference,
): StepResult<WorkflowVariable> {
  const found = readVariables(readRecord(result).variables).find(({ name }) => name === variable);
  return found ? success(found) : failure(`The instance of step ${index} has no variable ${variable}.`);
}

const firstEntry = (result: unknown): JsonRecord => readRecord(readList(readRecord(result).entries)[0]);

const blobAddress = (id: string): string =>
  contentAddress({
    blob_id: encodeURIComponent(id),
    source: appContext().cssVersion === "v3" ? "FILE_ID" : undefined,
  });
