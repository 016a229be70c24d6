/*
 * Keeps workflow definitions as saved versions that can be published to the runtime. Saving stores
 * a new version whose modelId is null; publishing deploys its content and records the model's id
 * there, which deletion later uses to find the model. Lookups go through definitionsOf, so a
 * definition of another tenant is answered as missing.
 */
import { randomUUID } from "node:crypto";
import type { Call, Route, Store } from "#sandbox/kernel";
import { answerList, like } from "#sandbox/services/lists";
import { definitionsIn, type WorkflowDefinition } from "#sandbox/services/workflow-records";
import { deploy } from "../deployment.ts";
import {
  asFields,
  bodyFields,
  type Fields,
  malformed,
  missing,
  optionalList,
  requireText,
} from "../reading.ts";
import type { Runtime } from "../runtime/runtime.ts";

const DEFINITIONS = "/workflow/v1/definition/workflow-definitions";

export const definitionRoutes = (runtime: Runtime, store: Store): Route[] => [
  {
    method: "GET",
    path: DEFINITIONS,
    answer(call) {
      const all = definitionsOf(store, call);
      // A version is the latest if no other in the list has the same key and a higher number: of
      // versions 1, 2 and 3 only 3 stays. The list is already limited to what the caller may see,
      // so hidden versions don't count.
      const isLatest = ({ key, version }: WorkflowDefinition) =>
        !all.some((other) => other.key === key && other.version > version);
      const shown = call.query.get("latestVersion") === "true" ? all.filter(isLatest) : all;
      return answerList(call, shown.map(view), {
        key: "workflow-definitions",
        filters: { nameLike: like("name") },
      });
    },
  },
  {
    method: "GET",
    path: `${DEFINITIONS}/:id`,
    answer(call) {
      const found = find(store, call, call.params.id);
      return { status: 200, body: { ...view(found), definition: found.definition } };
    },
  },
  {
    method: "POST",
    path: DEFINITIONS,
    async answer(call) {
      const given = await bodyFields(call);
      if (given.action === "save")
        return { status: 201, body: view(save(store, call, asFields(given.flow, "flow"))) };
      if (given.action === "publish") {
        const definition = find(store, call, requireText(given, "definitionId"));
        return { status: 201, body: view(publish(runtime, store, call, definition)) };
      }
      throw malformed('action must be "save" or "publish"');
    },
  },
  {
    method: "DELETE",
    path: DEFINITIONS,
    async answer(call) {
      const given = await bodyFields(call);
      // Every id is looked up before anything is deleted, so one unknown id fails the request and
      // leaves all definitions in place.
      const found = optionalList(given, "definitionIds").map((id) => find(store, call, String(id)));
      const isCascade = given.forceCascadeDelete === true;
      // A cascade covers all visible versions of the keys found: naming version 2 of a key that
      // has three versions deletes all three.
      const versions = definitionsOf(store, call).filter(({ key }) => found.some((one) => one.key === key));
      for (const { id, modelId } of isCascade ? versions : found) {
        // There may be no model, as for a version that was never published; then only the record
        // is deleted.
        const model = runtime.models.get(modelId ?? "");
        // Without a cascade the model stays deployed although its definition is gone.
        if (model && isCascade) runtime.undeploy(model);
        definitionsIn(store).delete(id);
      }
      return { status: 204 };
    },
  },
];

/**
 * Drops the owner's ids and the bulky drawing from the answer. The route for a single definition
 * adds the drawing back.
 */
const view = ({ definition, tenantId, contractId, ...about }: WorkflowDefinition) => about;

/**
 * The tenant must match in every case. The contract counts only when the query parameter is
 * exactly "true".
 */
const definitionsOf = (store: Store, { caller, query }: Call): WorkflowDefinition[] =>
  [...definitionsIn(store).values()].filter(
    ({ tenantId, contractId }) =>
      tenantId === caller.tenantId &&
      (query.get("filterByCurrentSubscription") !== "true" || contractId === caller.contractId),
  );

function find(store: Store, call: Call, id = ""): WorkflowDefinition {
  const found = definitionsOf(store, call).find((definition) => definition.id === id);
  if (!found) throw missing("workflow definition", id);
  return found;
}

function save(store: Store, call: Call, flow: Fields): WorkflowDefinition {
  const name = requireText(flow, "name");
  const definition = asFields(flow.definition, "definition");
  const { process_id } = asFields(definition.properties ?? {}, "properties");
  // Without a process_id the key is made from the name, with one dash for each run of other
  // characters: "Leave Request (new)" becomes "leave-request-new-".
  const key =
    typeof process_id === "string" && process_id ? process_id : name.toLowerCase().replace(/\W+/g, "-");
  // The new version is one above the highest of these: 1 and 3 give 4. With none, the 0 in
  // Math.max makes it 1.
  const versions = definitionsOf(store, call).filter((known) => known.key === key);
  const saved: WorkflowDefinition = {
    id: randomUUID(),
    key,
    name,
    category: typeof flow.category === "string" ? flow.category : "",
    deploymentSpace: flow.deploymentSpace === "SUBSCRIPTION" ? "SUBSCRIPTION" : "TENANT",
    triggerType: typeof flow.triggerType === "string" ? flow.triggerType : "MANUAL",
    version: Math.max(0, ...versions.map(({ version }) => version)) + 1,
    createTime: new Date().toISOString(),
    modelId: null,
    definition,
    tenantId: call.caller.tenantId,
    contractId: call.caller.contractId,
  };
  definitionsIn(store).put(saved.id, saved);
  return saved;
}

/** Deploys a definition, so that instances can be started by its key. Publishing it again changes nothing. */
function publish(runtime: Runtime, store: Store, call: Call, saved: WorkflowDefinition): WorkflowDefinition {
  const { key, name, category, definition, deploymentSpace } = saved;
  // The saved key, name and category come after the spread and so replace those of the drawing. A
  // drawing without a process_id is thus deployed under the key that save made up.
  const properties = {
    ...asFields(definition.properties ?? {}, "properties"),
    process_id: key,
    name,
    category,
  };
  const content = { ...definition, properties };
  // A definition whose model is still deployed is returned as it is. If the model has been
  // undeployed since, it is deployed again and modelId is replaced.
  if (runtime.models.get(saved.modelId ?? "")) return saved;
  const model = deploy(runtime, call.caller, { content, deploymentSpace, sourceType: null });
  const published = { ...saved, modelId: model.id };
  definitionsIn(store).put(saved.id, published);
  return published;
}
