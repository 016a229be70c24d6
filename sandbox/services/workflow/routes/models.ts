/*
 * Serves the models deployed in the runtime and keeps no records of its own. Reading goes to
 * runtime.models, storing to deploy and removing to runtime.undeploy. The lookups pass on the
 * caller and the family's name, so the same routes serve processes and cases, with a few
 * differences chosen by isCase.
 */
import type { Call, Route } from "#sandbox/kernel";
import { answerList, equals, like } from "#sandbox/services/lists";
import type { Model } from "#sandbox/services/workflow-records";
import { deploy } from "../deployment.ts";
import type { RouteContext } from "../instance-queries.ts";
import { asFields, bodyFields, malformed, missing, optionalText } from "../reading.ts";
import { servedModel } from "../served-model.ts";
import { modelView } from "../views.ts";

/** Deployed models: storing one deploys it. */
export function modelRoutes(context: RouteContext): Route[] {
  const { runtime, family } = context;
  const isCase = family.name === "case";
  const path = `${family.root}/runtime/models`;
  return [
    {
      method: "GET",
      path,
      answer(call) {
        const { caller, query } = call;
        const { models } = runtime;
        // Both ways give an array, which the filter below needs; the spread makes one of what
        // models.of returns.
        const all =
          query.get("latestVersion") === "true"
            ? models.latestOf(caller, family.name)
            : [...models.of(caller, family.name)];
        // Both conditions must hold. A model deployed to the whole tenant isn't counted as the
        // subscription's own, even if its contractId is the caller's.
        const isOwn = (model: Model) =>
          model.deploymentSpace === "SUBSCRIPTION" && model.contractId === caller.contractId;
        const shown = query.get("filterByCurrentSubscription") === "true" ? all.filter(isOwn) : all;
        // The filter named after the family matches the key exactly, for example caseDefinitionKey
        // for cases, while keyLike goes through like.
        return answerList(
          call,
          shown.map((model) => modelView(family, model)),
          {
            key: isCase ? "caseModels" : "models",
            filters: {
              keyLike: like("key"),
              nameLike: like("name"),
              [`${family.name}DefinitionKey`]: equals("key"),
            },
          },
        );
      },
    },
    {
      method: "POST",
      path,
      async answer(call) {
        const given = await bodyFields(call);
        // The defaults apply only to fields that are left out. An explicit null fails the checks
        // below.
        const { modelType = "json", modelContent, deploymentSpace = "TENANT" } = given;
        if (modelType !== "json") throw malformed("Models are stored as JSON; convert others first");
        if (deploymentSpace !== "TENANT" && deploymentSpace !== "SUBSCRIPTION") {
          throw malformed("deploymentSpace must be TENANT or SUBSCRIPTION");
        }
        // All checks on the body come before deploy, so a refused request deploys nothing.
        const content = asFields(modelContent, "modelContent");
        const sourceType = optionalText(given, "sourceType");
        // The family field is added only for a case; for a process it is left out altogether.
        const model = deploy(runtime, call.caller, {
          content,
          deploymentSpace,
          sourceType,
          ...(isCase && { family: "case" }),
        });
        return { status: 201, body: modelView(family, model) };
      },
    },
    {
      method: "GET",
      path: `${path}/:id`,
      answer(call) {
        const model = findModel(context, call);
        // The content of a case goes out as it is stored, while that of a process passes through
        // servedModel first.
        const modelContent = isCase ? model.content : servedModel(model.content);
        return { status: 200, body: { ...modelView(family, model), modelContent } };
      },
    },
    {
      method: "DELETE",
      path: `${path}/:id`,
      answer(call) {
        // The lookup throws if the caller has no such model in this family, so undeploy is reached
        // only with a model that was found.
        runtime.undeploy(findModel(context, call));
        return { status: 204 };
      },
    },
  ];
}

function findModel({ runtime, family }: RouteContext, { caller, params }: Call): Model {
  const model = runtime.models.find(caller, params.id ?? "", family.name);
  if (!model) throw missing("model", params.id);
  return model;
}
