import { type Call, HttpError, type Route } from "#sandbox/kernel";
import { fromXml, ModelProblem, toXml, type ValidationIssue, validateModel } from "#sandbox/models/bpmn";
import { malformed } from "../reading.ts";

/** Exchanges models with other tools, and checks them. Neither stores anything. */
export const modelServiceRoutes = (): Route[] => [
  {
    method: "POST",
    path: "/workflow/v1/models/conversion",
    async answer(call) {
      const envelope = await readEnvelope(call);
      const body =
        envelope.modelType === "json" ? { modelContent: writeXml(envelope.model) } : readXml(envelope.xml);
      return { status: 200, body };
    },
  },
  {
    method: "POST",
    path: "/workflow/v1/models/validation",
    async answer(call) {
      const envelope = await readEnvelope(call);
      // An import reports only errors that make the file unreadable. The rest can be fixed in the modeler.
      const issues =
        envelope.modelType === "json" ? validateModel(envelope.model) : (fromXml(envelope.xml).issues ?? []);
      return { status: 200, body: issues };
    },
  },
];

type Envelope = { modelType: "json"; model: unknown } | { modelType: "xml"; xml: Uint8Array };

async function readEnvelope(call: Call): Promise<Envelope> {
  const { modelType, modelContent } = await call.body<{ modelType?: unknown; modelContent?: unknown }>();
  if (modelType === "json") return { modelType, model: modelContent };
  if (modelType !== "xml") throw malformed('modelType must be "json" or "xml"');
  if (typeof modelContent !== "string" || !modelContent) {
    throw malformed("modelContent must be the XML document in base64");
  }
  return { modelType, xml: Buffer.from(modelContent, "base64") };
}

function writeXml(model: unknown): string {
  try {
    return Buffer.from(toXml(model)).toString("base64");
  } catch (error) {
    throw error instanceof ModelProblem ? malformed(error.message) : error;
  }
}

function readXml(xml: Uint8Array): object {
  const { model, warnings, issues } = fromXml(xml);
  if (!issues) return { modelContent: model, warnings };
  throw new HttpError(400, issues.map(describe).join("\n"), {
    errorCode: "MODEL_UNREADABLE",
    validationErrors: issues,
  });
}

const describe = ({ validatorSetName, problem, defaultDescription, xmlLineNumber }: ValidationIssue) =>
  validatorSetName === "XML parsing" ? problem : `Line ${xmlLineNumber}: ${defaultDescription}`;
