/** Snapshots of controls, and new controls made from them: for a paste, a Ctrl-drag and a saved template. */
import {
  ControlConfigBuilder,
  type ControlModel,
  type DesignControl,
  deepCopy,
  FormsCommon,
} from "#forms/definition";
import { joinPath, lastSegment, parentPath } from "#forms/protocol";
import {
  type ContextWith,
  createTemplate,
  type DesignerContext,
  FormSchemaManager,
  type Template,
} from "../services/index.ts";

type Context = ContextWith<
  "itemManagerHelper" | "formClientAPIService" | "formSchemaManager" | "availableComponents"
>;

/** The controls with all that they hold. Later changes of the design don't reach it. */
export function getCopyTemplate(context: Context, controls: readonly DesignControl[]): Template {
  const models = controls.flatMap(({ id }) =>
    context.itemManagerHelper.getAllModelsThatBelongToContainer(id),
  );
  return createSnapshot(context, models);
}

/** A nameless template of the models, with their translations and properties. */
export function createSnapshot(
  context: ContextWith<"formClientAPIService" | "formSchemaManager">,
  models: readonly ControlModel[],
): Template {
  const { formClientAPIService: service, formSchemaManager } = context;
  formSchemaManager.synchronize();
  const texts = Object.entries(service.designLocalizations).map(([locale, byId]) => [
    locale,
    Object.fromEntries(models.map(({ id }) => [id, byId[id]])),
  ]);
  const properties = models
    .filter(({ data }) => isBound(data))
    .map(({ id, data }) => [id, formSchemaManager.getSnapshot(data)]);
  return {
    ...createTemplate("", "", models),
    texts: deepCopy(Object.fromEntries(texts)),
    properties: Object.fromEntries(properties),
  };
}

/** Copies of the template's models with new ids, which are in the item manager but not yet in the design. */
export function updateModelIds(context: Context, template: Template): Pick<Template, "models"> {
  const { availableComponents, formClientAPIService: service, formSchemaManager } = context;
  // A table makes its own delete column, whose id follows from the table's.
  const sources = template.models
    .map(({ data }) => data)
    .filter((control) => !ControlConfigBuilder.isDeleteColumn(control));
  const newIds = new Map(sources.map(({ id }) => [id, availableComponents.getNewConfigId()]));
  const newPaths = getNewPaths(context, sources, template);
  formSchemaManager.synchronize();
  const copies = sources.map((source) => {
    const copy = { ...deepCopy(source), id: newIds.get(source.id) ?? "" };
    const { runtime } = copy;
    runtime.parentId = newIds.get(runtime.parentId) ?? "";
    // The path of a label or link is its id.
    if (["label", "link"].includes(runtime.type) && runtime.propertyPath === source.id)
      runtime.propertyPath = copy.id;
    runtime.propertyPath = newPaths.get(runtime.propertyPath) ?? runtime.propertyPath;
    const { schemaProperty, schemaId } = service.getSchemaPropertyObject(runtime.propertyPath, true);
    runtime.schemaId &&= schemaProperty ? (schemaId ?? runtime.schemaId) : "";
    const snapshot = template.properties?.[source.id];
    if (isOfThisForm(context, source)) formSchemaManager.copyProperty(source, copy);
    else if (snapshot) formSchemaManager.restoreSnapshot(copy, snapshot, newPaths);
    for (const [locale, { [source.id]: texts }] of Object.entries(template.texts ?? {}))
      if (texts)
        service.designLocalizations[locale] = {
          ...service.designLocalizations[locale],
          [copy.id]: deepCopy(texts),
        };
    return copy;
  });
  return { models: createControls(context, copies) };
}

/** Adds the models of new controls to the item manager, and shows their texts in the form locale. */
export function createControls(
  context: ContextWith<"itemManagerHelper" | "formClientAPIService">,
  controls: readonly DesignControl[],
): ControlModel[] {
  const { itemManagerHelper: helper, formClientAPIService: service } = context;
  const models = controls.map(FormsCommon.toModel);
  for (const model of models) helper.addModelToItemState(model);
  service.buildDefaultLocaleLocalizationObject(models);
  for (const { data } of models) void helper.updateLocalisableValues(data);
  return models;
}

/** The top-level controls among new models. */
export function createGhostControlsFromTemplate({ models }: Pick<Template, "models">): DesignControl[] {
  const start = ({ runtime }: DesignControl, name: "gridRowStart" | "gridColumnStart") =>
    runtime.gridChild?.[name] ?? 0;
  return models
    .map(({ data }) => data)
    .filter(({ runtime }) => !runtime.parentId)
    .sort(
      (a, b) =>
        start(a, "gridRowStart") - start(b, "gridRowStart") ||
        start(a, "gridColumnStart") - start(b, "gridColumnStart") ||
        (Number(a.runtime.panelIndex) || 0) - (Number(b.runtime.panelIndex) || 0),
    );
}

/** The first of `text_1`, `text_2` and so on that neither the form nor `taken` has. */
export function getFreePropertyName(
  { formSchemaManager }: ContextWith<"formSchemaManager">,
  root: string,
  taken: ReadonlySet<string>,
): string {
  const isInUse = (path: string) => taken.has(path) || formSchemaManager.isPropertyNameInUse(path);
  let number = 1;
  while (isInUse(`${root}_${number}`)) number++;
  return `${root}_${number}`;
}

/**
 * The path in this form for each path of the controls. A control from another form edits the model's property of
 * its name and type, or else a new one: never one that merely has the same name.
 */
function getNewPaths(context: Context, controls: readonly DesignControl[], { properties }: Template) {
  const { formSchemaManager } = context;
  const paths = new Map<string, string>();
  const getNewPath = (control: DesignControl): string => {
    const { propertyPath: path, schemaId } = control.runtime;
    const table = paths.get(parentPath(path));
    if (table) return joinPath(table, lastSegment(path));
    const model = schemaId ? formSchemaManager.getModelSchemaProperty(path) : undefined;
    const { type } = (properties?.[control.id]?.model ?? model)?.keywords ?? {};
    if (isOfThisForm(context, control) || (model && model.keywords.type === type)) return path;
    const name = lastSegment(path);
    const taken = new Set(paths.values());
    const isFree = !taken.has(name) && !formSchemaManager.isPropertyNameInUse(name);
    return isFree ? name : getFreePropertyName(context, name.replace(/_\d+$/, ""), taken);
  };
  const depth = ({ runtime }: DesignControl) => runtime.propertyPath.split(".").length;
  for (const control of controls.filter(isBound).sort((a, b) => depth(a) - depth(b))) {
    const path = control.runtime.propertyPath;
    if (!paths.has(path)) paths.set(path, getNewPath(control));
  }
  return paths;
}

/** Copies that are placed now edit the same properties as their originals, which their values would replace. */
export function announceSharedProperties(
  { designer, itemManagerHelper, formSchemaManager }: DesignerContext,
  copies: readonly DesignControl[],
): void {
  const ids = new Set(
    copies.flatMap(({ id }) =>
      itemManagerHelper.getAllModelsThatBelongToContainer(id).map((model) => model.id),
    ),
  );
  const bound = formSchemaManager.getBoundControls();
  const others = new Set(bound.flatMap(({ id, runtime }) => (ids.has(id) ? [] : runtime.propertyPath)));
  const paths = bound.flatMap(({ id, runtime }) => (ids.has(id) ? runtime.propertyPath : []));
  // The columns of a copied table go with it.
  const shared = paths.filter((path) => others.has(path) && !paths.includes(parentPath(path)));
  if (shared.length > 0) designer?.showNotice("copiesShareProperties", shared);
}

const isBound = ({ runtime }: DesignControl): boolean =>
  Boolean(runtime.propertyPath) && FormSchemaManager.isPropertyPathSupported(runtime.type);

/** The original is in the design or was cut from it, so its copy edits the same property. */
function isOfThisForm({ itemManagerHelper }: Context, { id, runtime }: DesignControl): boolean {
  return itemManagerHelper.getConfig(id)?.runtime.propertyPath === runtime.propertyPath;
}
