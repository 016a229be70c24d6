/*
 * Checks a model before it reaches the runtime, with the validator of its family. Findings that
 * are only warnings don't stop a deployment. The remaining errors are reported together in one
 * answer with status 400, so nothing is deployed from an invalid model.
 */
import { type Caller, HttpError } from "#sandbox/kernel";
import { validateModel } from "#sandbox/models/bpmn";
import { validateCase } from "#sandbox/models/cmmn";
import type { Model } from "#sandbox/services/workflow-records";
import type { Deployment } from "./models.ts";
import { attempt } from "./reading.ts";
import type { Runtime } from "./runtime/runtime.ts";

/** Validates and deploys a model. An invalid one is rejected with all its errors. */
export function deploy(runtime: Runtime, caller: Caller, deployment: Deployment): Model {
  refuseInvalid(deployment);
  return attempt(() => runtime.deploy(caller, deployment));
}

function refuseInvalid({ content, family }: Deployment): void {
  const errors = (family === "case" ? validateCase : validateModel)(content).filter(
    ({ warning }) => !warning,
  );
  if (errors.length === 0) return;
  // The message holds one description per line, and `validationErrors` keeps the full findings.
  throw new HttpError(400, errors.map(({ defaultDescription }) => defaultDescription).join("\n"), {
    errorCode: "MODEL_INVALID",
    validationErrors: errors,
  });
}
