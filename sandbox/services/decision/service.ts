/*
 * Offers decision models over HTTP: lists, deploys, reads, deletes, validates, converts and
 * executes them. `route` wraps each operation, giving it the models of the caller's tenant and
 * turning a `Problem` of the model code into a refusal of the request; other errors pass through.
 * Deploying, validating and converting take the same envelope of `modelType` and `modelContent`.
 * The operations hold no state, and leave storage and versions to `DecisionModels`.
 */
import {
  type Answer,
  asFields,
  type Call,
  type Fields,
  HttpError,
  malformed,
  optionalList,
  type Route,
  requireText,
  type ServiceFactory,
} from "#sandbox/kernel";
import { fromXml, isDiagram, modelJson, readModel, toXml, validate } from "#sandbox/models/dmn";
import { Problem, toVariable, type Variable, type VariableType, variableTypes } from "#sandbox/models/engine";
import { answerList, equals, like } from "#sandbox/services/lists";
import { DecisionModels, type DeployedModel } from "./models.ts";

const MODELS = "/decision/v1/runtime/decision-models";

type Operation = (call: Call, models: DecisionModels) => Answer | Promise<Answer>;

/** Decision tables and diagrams: stores, converts, validates and executes them. */
export const decision: ServiceFactory = (store) => {
  const route = (method: Route["method"], path: string, operation: Operation): Route => ({
    method,
    path,
    async answer(call) {
      try {
        // The await is needed: a promise returned without it would reject outside this `try`, and
        // its `Problem` would go unconverted.
        return await operation(call, new DecisionModels(store, call.caller));
      } catch (error) {
        if (!(error instanceof Problem)) throw error;
        // The conversion explains its failures in plain text.
        if (operation === convert) return { status: 400, body: error.message };
        throw malformed(error.message);
      }
    },
  });
  return {
    name: "decision",
    routes: [
      route("GET", MODELS, list),
      route("POST", MODELS, deploy),
      route("GET", `${MODELS}/:id`, read),
      route("DELETE", `${MODELS}/:id`, remove),
      route("POST", "/decision/v1/decision-models/validation", check),
      route("POST", "/decision/v1/decision-models/conversion", convert),
      route("POST", "/decision/v1/execute", execute),
    ],
  };
};

const list: Operation = (call, models) => {
  const { query, caller } = call;
  const all = query.get("latest") === "true" ? [...models.latest().values()] : models.all();
  // Applied after the choice of the latest versions. A key whose latest version another
  // subscription deployed is therefore left out, and doesn't fall back to an older version.
  const isShown = ({ contractId }: DeployedModel) =>
    query.get("filterByCurrentSubscription") !== "true" || contractId === caller.contractId;
  return answerList(call, all.filter(isShown).map(view), {
    key: "decision-models",
    filters: {
      keyLike: like("key"),
      nameLike: like("name"),
      categoryLike: like("category"),
      categoryNotEquals: (row, text) => !equals("category")(row, text),
    },
  });
};

const deploy: Operation = async (call, models) => {
  const content = jsonContent(await fieldsOf(call));
  // `findTable` lets a diagram refer to tables that the tenant has already deployed. Content that
  // can't be read throws before this; what can be read but breaks a rule comes back as issues, and
  // a single one prevents the deployment.
  const issues = await validate(readModel(content), models.findTable);
  if (issues.length === 0) return { status: 201, body: view(models.deploy(content)) };
  throw new HttpError(400, issues.map(({ problemDescription }) => problemDescription).join("\n"), {
    errorCode: "MODEL_INVALID",
    validationErrors: issues,
  });
};

const read: Operation = (call, models) => {
  const model = find(call, models);
  return { status: 200, body: { ...view(model), modelContent: model.content } };
};

const remove: Operation = (call, models) => {
  models.delete(find(call, models).id);
  return { status: 204 };
};

/**
 * Issues are the result here and not a failure, so a model with faults still gets a 200, with the
 * list that `deploy` would refuse it for.
 */
const check: Operation = async (call, models) => ({
  status: 200,
  body: await validate(readModel(jsonContent(await fieldsOf(call))), models.findTable),
});

const convert: Operation = async (call, models) => {
  const envelope = await fieldsOf(call);
  // Any type but `xml` takes this branch, where `jsonContent` refuses all except `json`.
  if (envelope.modelType !== "xml") {
    const xml = await toXml(readModel(jsonContent(envelope)), models.findTable);
    return { status: 200, body: { modelContent: Buffer.from(xml).toString("base64") } };
  }
  const { model, notes } = await fromXml(Buffer.from(String(envelope.modelContent ?? ""), "base64"));
  // Looks up each key that deploying the result would write, the diagram's and those of its
  // tables. A free key adds nothing, and a taken one gives a warning. The conversion itself stores
  // nothing.
  const replaced = [model, ...(isDiagram(model) ? model.tables : [])].flatMap(({ key }) => {
    const taken = models.latest().get(key);
    return taken ? [`${taken.name} has the same key, ${key}. Deploying makes its next version.`] : [];
  });
  const warnings = [...notes, ...replaced].map((defaultDescription) => ({ defaultDescription }));
  return { status: 200, body: { modelContent: modelJson(model), warnings } };
};

const execute: Operation = async (call, models) => {
  const fields = await fieldsOf(call);
  const key = requireText(fields, "decisionKey");
  const kind = fields.isDRD === true ? "diagram" : "table";
  // The kind must fit as well as the key: a diagram's key without `isDRD: true` is answered with a
  // 404, just like a key that doesn't exist.
  if (models.latest().get(key)?.kind !== kind) throw notFound(`decision ${kind} ${key}`);
  const inputs = optionalList(fields, "inputVariables").map(readInput);
  const contradicts = (one: Variable) => (other: Variable) =>
    one.name === other.name && JSON.stringify(one.value) !== JSON.stringify(other.value);
  // Repeating a variable with an equal value is accepted. `cause` given as `hail` twice passes, as
  // `hail` and `storm` it is refused. Comparing JSON lets lists and objects match by their
  // content.
  const twice = inputs.find((input) => inputs.some(contradicts(input)));
  if (twice) throw malformed(`The variable ${twice.name} is given twice, with different values`);
  return { status: 200, body: { resultVariables: await models.execute(key, inputs) } };
};

/** The column types that no variable has. Their columns convert the value. */
const columnTypes = new Map<unknown, VariableType>([
  ["number", "double"],
  ["dateTime", "string"],
  ["duration", "string"],
  ["collection", "json"],
]);

function readInput(given: unknown): Variable {
  const fields = asFields(given, "A variable");
  const name = requireText(fields, "name");
  // A column type is translated first, so `number` becomes `double`; other names must be known
  // variable types. Without a type none is passed on, and `toVariable` has only the value to go
  // by.
  const type = columnTypes.get(fields.type) ?? variableTypes.find((known) => known === fields.type);
  if (fields.type && !type) throw malformed(`The variable ${name} has the unknown type ${fields.type}`);
  return toVariable(name, fields.value, type);
}

const view = ({ content: _, ...model }: DeployedModel) => model;

const fieldsOf = async (call: Call): Promise<Fields> => asFields(await call.body(), "The body");

function jsonContent({ modelType, modelContent }: Fields): Fields {
  // `convert` handles `xml` before it gets here, so deploying and validating accept JSON alone.
  if (modelType !== "json") throw malformed('modelType must be "json"');
  return asFields(modelContent, "modelContent");
}

const notFound = (what: string) => new HttpError(404, `There is no ${what}`, { errorCode: "NOT_FOUND" });

function find({ params }: Call, models: DecisionModels): DeployedModel {
  // Searches the tenant's own models, so the id of another tenant's model is answered like an
  // unknown one. `remove` depends on this before it deletes.
  const model = models.all().find(({ id }) => id === params.id);
  if (!model) throw notFound(`decision model ${params.id}`);
  return model;
}
