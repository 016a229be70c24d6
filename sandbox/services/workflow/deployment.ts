import { type Caller, HttpError } from "#sandbox/kernel";
import { type DiagramJson, validateModel } from "#sandbox/models/bpmn";
import type { Model } from "#sandbox/services/workflow-records";
import type { Deployment } from "./models.ts";
import { attempt } from "./reading.ts";
import type { Runtime } from "./runtime/runtime.ts";

/** Validates and deploys a model. An invalid one is rejected with all its errors. */
export function deploy(runtime: Runtime, caller: Caller, deployment: Deployment): Model {
  refuseInvalid(deployment.content);
  return attempt(() => runtime.deploy(caller, deployment));
}

function refuseInvalid(model: DiagramJson): void {
  const errors = validateModel(model).filter(({ warning }) => !warning);
  if (errors.length === 0) return;
  throw new HttpError(400, errors.map(({ defaultDescription }) => defaultDescription).join("\n"), {
    errorCode: "MODEL_INVALID",
    validationErrors: errors,
  });
}
