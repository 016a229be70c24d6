import { type Caller, Refusal } from "#sandbox/kernel";
import { type DiagramJson, validateModel } from "#sandbox/models/bpmn";
import type { Model } from "#sandbox/services/workflow-records";
import type { Deployment } from "./models.ts";
import { attempt } from "./reading.ts";
import type { Runtime } from "./runtime/runtime.ts";

/** Deploys a model that can run. One that can't is refused with all that is wrong in it. */
export function deploy(runtime: Runtime, caller: Caller, deployment: Deployment): Model {
  refuseFaulty(deployment.content);
  return attempt(() => runtime.deploy(caller, deployment));
}

function refuseFaulty(model: DiagramJson): void {
  const errors = validateModel(model).filter(({ warning }) => !warning);
  if (errors.length === 0) return;
  throw new Refusal(400, errors.map(({ defaultDescription }) => defaultDescription).join("\n"), {
    errorCode: "MODEL_INVALID",
    validationErrors: errors,
  });
}
