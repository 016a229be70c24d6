/*
 * Converts models between JSON and XML, and checks models in either form. Both handlers let
 * readEnvelope settle which form the request holds and then branch on modelType: JSON is written
 * as XML or validated, while XML is read by the importer. A Language bundles the functions for
 * BPMN or CMMN, so that the same handlers serve processes and cases.
 */
import { type Call, HttpError, type Route } from "#sandbox/kernel";
import {
  fromXml,
  type Import,
  ModelProblem,
  toXml,
  type ValidationIssue,
  validateModel,
} from "#sandbox/models/bpmn";
import { caseFromXml, caseToXml, validateCase } from "#sandbox/models/cmmn";
import type { RouteContext } from "../instance-queries.ts";
import { malformed } from "../reading.ts";

interface Language {
  /** The last segment of the validation's path. */
  validation: string;
  validate(model: unknown): ValidationIssue[];
  /**
   * Writing and reading may give a value or a promise, so callers await the result in either case.
   */
  write(model: unknown): string | Promise<string>;
  read(xml: Uint8Array): Import | Promise<Import>;
}

const bpmn: Language = { validation: "validation", validate: validateModel, write: toXml, read: fromXml };
const cmmn: Language = {
  validation: "validate",
  validate: validateCase,
  write: caseToXml,
  read: caseFromXml,
};

/** Exchanges models with other tools, and checks them. Neither stores anything. */
export function modelServiceRoutes({ family }: Pick<RouteContext, "family">): Route[] {
  const language = family.name === "case" ? cmmn : bpmn;
  return [
    {
      method: "POST",
      path: `${family.root}/models/conversion`,
      async answer(call) {
        const envelope = await readEnvelope(call);
        const body =
          envelope.modelType === "json"
            ? { modelContent: await writeXml(language, envelope.model) }
            : importBody(await language.read(envelope.xml));
        return { status: 200, body };
      },
    },
    {
      method: "POST",
      path: `${family.root}/models/${language.validation}`,
      async answer(call) {
        const envelope = await readEnvelope(call);
        // An import reports only errors that make the file unreadable. The rest can be fixed in the modeler.
        const issues =
          envelope.modelType === "json"
            ? language.validate(envelope.model)
            : ((await language.read(envelope.xml)).issues ?? []);
        return { status: 200, body: issues };
      },
    },
  ];
}

/**
 * Here modelType tells the two forms apart: once it is compared with "json", the compiler knows
 * whether model or xml is present.
 */
type Envelope = { modelType: "json"; model: unknown } | { modelType: "xml"; xml: Uint8Array };

async function readEnvelope(call: Call): Promise<Envelope> {
  const { modelType, modelContent } = await call.body<{ modelType?: unknown; modelContent?: unknown }>();
  if (modelType === "json") return { modelType, model: modelContent };
  if (modelType !== "xml") throw malformed('modelType must be "json" or "xml"');
  // An empty text is refused along with values that aren't text.
  if (typeof modelContent !== "string" || !modelContent) {
    throw malformed("modelContent must be the XML document in base64");
  }
  // Decoding doesn't throw on text that isn't base64; such input fails only when the bytes are
  // read as XML.
  return { modelType, xml: Buffer.from(modelContent, "base64") };
}

async function writeXml({ write }: Language, model: unknown): Promise<string> {
  try {
    // The await must stay inside the try, or a ModelProblem from an asynchronous writer would miss
    // the catch and not become a client error.
    return Buffer.from(await write(model)).toString("base64");
  } catch (error) {
    throw error instanceof ModelProblem ? malformed(error.message) : error;
  }
}

/**
 * Gives the model and its warnings if the file could be read. Otherwise the error's message has
 * one line for each issue, and the full issues go along in validationErrors.
 */
function importBody({ model, warnings, issues }: Import): object {
  if (!issues) return { modelContent: model, warnings };
  throw new HttpError(400, issues.map(describe).join("\n"), {
    errorCode: "MODEL_UNREADABLE",
    validationErrors: issues,
  });
}

const describe = ({ validatorSetName, problem, defaultDescription, xmlLineNumber }: ValidationIssue) =>
  validatorSetName === "XML parsing" ? problem : `Line ${xmlLineNumber}: ${defaultDescription}`;
