/** The actions that send the step's input file to a service. */
import { fileToBase64 } from "#base/file";
import { type Failure, failure, type Result, success } from "#base/result";
import { uploadPath } from "#content/publications";
import { sendForm } from "#content/upload";
import { captureFileTypes, uploadCaptureFile } from "#perspectives/services/clients/capture";
import { mineText, quarrowStatusText, scanForRisks } from "#perspectives/services/clients/risk";
import {
  defaultDocumentName,
  signatureCredentials,
  uploadDocument,
} from "#perspectives/services/clients/signature";
import { isTokenFailure } from "#perspectives/services/clients/tokens";
import { appContext } from "#shell/context";
import { expectData } from "#shell/net";
import { unnamedFile } from "./readers.ts";
import { literalText } from "./references.ts";
import { andThen, failedBecause, type StepOutcome, type StepResult, type StepRun } from "./step-run.ts";
import { mappingValue } from "./steps.ts";

export type Upload = (run: StepRun, file: File) => Promise<StepOutcome>;

const uploadOptions = ({ signal, progress }: StepRun) => ({ signal, quiet: true, ...progress("upload") });

const outcomeOf = (answer: Result<unknown>, { name }: File, reason: string): StepOutcome =>
  answer.ok ? success({ result: answer.data, fileName: name }) : failedBecause(reason, answer);

/** The risk and text-mining services report a document that they can't process with status 200. */
function analysisOutcome(answer: Result<unknown>, file: File, reason: string): StepOutcome {
  const refusal = answer.ok && quarrowStatusText(answer.data);
  return outcomeOf(refusal ? failure(refusal) : answer, file, reason);
}

async function readBase64(file: File): Promise<Result<string>> {
  const content = await fileToBase64(file);
  return content === undefined ? failure(`${file.name} can't be read.`) : success(content);
}

/** The name under which a file goes to the capture service, which tells its kind by the extension. */
function captureName({ name, type }: File): StepResult<string> {
  if (name !== unnamedFile) {
    const known = captureFileTypes(name);
    if (!known.ok) console.log(known.reason);
    return known.ok ? success(name) : known;
  }
  if (type) return success(`${name}.${/\/([^;]*)/.exec(type)?.[1] ?? ""}`);
  return { ...failure("Could not determine content type."), details: { fileName: name, mimeType: type } };
}

export const prepareCaptureUpload: Upload = (run, file) =>
  andThen(captureName(file), (name) =>
    andThen(readBase64(file), (content) => uploadToCapture(run, content, name)),
  );

async function uploadToCapture(run: StepRun, content: string, fileName: string): Promise<StepOutcome> {
  const answer = await uploadCaptureFile(content, fileName, { isAction: true, ...uploadOptions(run) });
  if (answer.ok) return success({ result: answer.data.answer, fileName });
  return failedBecause(
    isTokenFailure(answer) ? "Cannot get a Capture token." : "Capture upload did not work.",
    answer,
  );
}

export const uploadToSignature: Upload = (run, file) =>
  andThen(readBase64(file), async (content) => {
    const name = file.name === unnamedFile ? defaultDocumentName : file.name;
    const answer = await uploadDocument(
      {
        content,
        name,
        events_callback_url: signatureCredentials().callbackUrl,
        external_id: run.object?.id,
      },
      uploadOptions(run),
    );
    if (answer.ok) return success({ result: answer.data.json, fileName: name });
    return failedBecause(
      isTokenFailure(answer) ? "Error getting a valid Signature token." : "Signature upload did not work.",
      answer,
    );
  });

export const uploadToVigilor: Upload = async (run, file) =>
  analysisOutcome(await scanForRisks(file, file.name, uploadOptions(run)), file, "Vigilor returned error.");

export const runQuarrow: Upload = async (run, file) => {
  const setting = (name: string) => literalText(mappingValue(run.step, name));
  const [endPoint, action, parameter] = [setting("endPoint"), setting("action"), setting("parameter")];
  const missing = (what: string): Failure => failure(`Quarrow configuration error. Please select ${what}`);
  if (!endPoint) return missing("an endPoint");
  if (!action && endPoint !== "classify") return missing("an action");
  if (action === "entities" && !parameter) return missing("a parameter for the Entities action type");
  const answer = await mineText(
    file,
    file.name,
    { endpoint: endPoint, action, parameter },
    uploadOptions(run),
  );
  return analysisOutcome(answer, file, "Quarrow returned error.");
};

export const uploadToStorage: Upload = async (run, file) => {
  const { cssVersion, tenantId } = appContext();
  const form = new FormData();
  form.append("file", file);
  const answer = await sendForm(
    "post",
    uploadPath(cssVersion === "v2", tenantId),
    form,
    expectData(200, 201),
    uploadOptions(run),
  );
  return outcomeOf(answer, file, "CSS upload returned error");
};
