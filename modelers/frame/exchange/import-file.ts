import type { Endpoints } from "../modeler-config.ts";
import { fileToBase64 } from "./base64.ts";
import { convertFromXml, type Outcome, validate } from "./model-services.ts";
import { describeInFile } from "./validation-issue.ts";

/** Has a document checked and turned into a model. The problem says all that is wrong with it, line by line. */
export async function importFile(
  file: File,
  endpoints: Endpoints,
  signal: AbortSignal,
): Promise<Outcome<unknown>> {
  const modelContent = await fileToBase64(file);
  if (modelContent === undefined) return { problem: `${file.name} can't be read.` };
  const check = await validate(endpoints, { modelType: "xml", modelContent }, signal);
  if (check.problem !== undefined) return check;
  if (check.value.length > 0) return { problem: check.value.map(describeInFile).join("\n") };
  return convertFromXml(endpoints, modelContent, signal);
}
