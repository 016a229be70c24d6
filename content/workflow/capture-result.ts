import { readRecord, readText } from "#base/json";
import { variableValue, type WorkflowVariable } from "#content/variables";

/** What the validation of a captured document has produced. */
export interface CaptureResult {
  /** Id of the captured document. */
  id: string;
  /** Id of the file that replaces it; "" if none does. */
  newFileId: string;
  learningJson?: object;
  /** Values that their fields don't take, each with its label and the reason. */
  problems?: readonly string[];
}

/** Id of an instance's document in the capture session. An earlier validation may have replaced the first one. */
export const capturedFileId = (variables: readonly WorkflowVariable[]): string =>
  readText(variableValue(variables, "upFileId") || variableValue(variables, "fileId"));

/** The result where nobody has looked at the document: the instance keeps it, and what was corrected earlier. */
export const unchangedResult = (variables: readonly WorkflowVariable[]): CaptureResult => ({
  id: capturedFileId(variables),
  newFileId: "",
  learningJson: readRecord(variableValue(variables, "learningJSON")),
});

/** The variables that complete a capture task. `type` is that of the two file ids. */
export const captureVariables = (
  { id, newFileId, learningJson = {} }: CaptureResult,
  type: "string" | "json",
): WorkflowVariable[] =>
  [
    { name: "learningJSON", type: "json", value: learningJson },
    { name: "newFileId", type, value: newFileId },
    { name: "upFileId", type, value: newFileId || id },
  ].map((variable) => ({ ...variable, encryption: false, scope: "local" }));
