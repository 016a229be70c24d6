import type { Call, Route } from "#sandbox/kernel";
import { answerList, equals, like } from "#sandbox/services/lists";
import type { Model } from "#sandbox/services/workflow-records";
import { deploy } from "../deployment.ts";
import { asFields, bodyFields, malformed, missing, optionalText } from "../reading.ts";
import type { Runtime } from "../runtime/runtime.ts";
import { servedModel } from "../served-model.ts";
import { modelView } from "../views.ts";

const MODELS = "/workflow/v1/runtime/models";

/** Deployed models: storing one deploys it. */
export const modelRoutes = (runtime: Runtime): Route[] => [
  {
    method: "GET",
    path: MODELS,
    answer(call) {
      const { caller, query } = call;
      const { models } = runtime;
      const all = query.get("latestVersion") === "true" ? models.latestOf(caller) : [...models.of(caller)];
      const isOwn = (model: Model) =>
        model.deploymentSpace === "SUBSCRIPTION" && model.contractId === caller.contractId;
      const shown = query.get("filterByCurrentSubscription") === "true" ? all.filter(isOwn) : all;
      return answerList(call, shown.map(modelView), {
        key: "models",
        filters: { keyLike: like("key"), nameLike: like("name"), processDefinitionKey: equals("key") },
      });
    },
  },
  {
    method: "POST",
    path: MODELS,
    async answer(call) {
      const given = await bodyFields(call);
      const { modelType = "json", modelContent, deploymentSpace = "TENANT" } = given;
      if (modelType !== "json") throw malformed("Models are stored as JSON; convert others first");
      if (deploymentSpace !== "TENANT" && deploymentSpace !== "SUBSCRIPTION") {
        throw malformed("deploymentSpace must be TENANT or SUBSCRIPTION");
      }
      const content = asFields(modelContent, "modelContent");
      const sourceType = optionalText(given, "sourceType");
      const model = deploy(runtime, call.caller, { content, deploymentSpace, sourceType });
      return { status: 201, body: modelView(model) };
    },
  },
  {
    method: "GET",
    path: `${MODELS}/:id`,
    answer(call) {
      const model = findModel(runtime, call);
      return { status: 200, body: { ...modelView(model), modelContent: servedModel(model.content) } };
    },
  },
  {
    method: "DELETE",
    path: `${MODELS}/:id`,
    answer(call) {
      runtime.undeploy(findModel(runtime, call));
      return { status: 204 };
    },
  },
];

function findModel({ models }: Runtime, { caller, params }: Call): Model {
  const model = models.find(caller, params.id ?? "");
  if (!model) throw missing("model", params.id);
  return model;
}
