/** Snapshots of controls, and new controls made from them: for a paste, a Ctrl-drag and a saved template. */
import {
  ControlConfigBuilder,
  type ControlModel,
  type DesignControl,
  deepCopy,
  FormsCommon,
} from "#forms/definition";
import { createTemplate, type DesignerContext, type FormClientAPIService } from "../services/index.ts";

export interface CopyTemplate {
  /** The top-level controls have an empty parent id. */
  models: ControlModel[];
  rootElementId: string;
  /** The controls' texts by locale. */
  texts?: FormClientAPIService["designLocalizations"];
}

/** The controls with all that they hold. Later changes of the design don't reach it. */
export function getCopyTemplate(context: DesignerContext, controls: readonly DesignControl[]): CopyTemplate {
  const { itemManagerHelper: helper, formClientAPIService: service } = context;
  const models = controls.flatMap(({ id }) => helper.getAllModelsThatBelongToContainer(id));
  return { ...createTemplate("", "", models), texts: deepCopy(service.designLocalizations) };
}

/** A copy of the template with new ids, whose models are in the item manager but not yet in the design. */
export function updateModelIds(context: DesignerContext, template: CopyTemplate): CopyTemplate {
  const { availableComponents, formClientAPIService: service, formSchemaManager } = context;
  // A table makes its own delete column, whose id follows from the table's.
  const sources = template.models
    .map(({ data }) => data)
    .filter((control) => !ControlConfigBuilder.isDeleteColumn(control));
  const newIds = new Map(sources.map(({ id }) => [id, availableComponents.getNewConfigId()]));
  formSchemaManager.synchronize();
  const copies = sources.map((source) => {
    const copy = { ...deepCopy(source), id: newIds.get(source.id) ?? "" };
    const { runtime } = copy;
    runtime.parentId = newIds.get(runtime.parentId) ?? "";
    // The path of a label or link is its id.
    if (["label", "link"].includes(runtime.type) && runtime.propertyPath === source.id)
      runtime.propertyPath = copy.id;
    // A control from a form with another model gets a property of this form.
    if (runtime.schemaId && !service.isPropertyNameInUse(runtime.propertyPath)) runtime.schemaId = "";
    formSchemaManager.copyProperty(source, copy);
    for (const locale of service.getSupportedLocales()) {
      const texts = template.texts?.[locale]?.[source.id];
      if (!texts) continue;
      service.designLocalizations[locale] = {
        ...service.designLocalizations[locale],
        [copy.id]: deepCopy(texts),
      };
    }
    return copy;
  });
  return { models: createControls(context, copies), rootElementId: newIds.get(template.rootElementId) ?? "" };
}

/** Adds the models of new controls to the item manager, and shows their texts in the form locale. */
export function createControls(context: DesignerContext, controls: readonly DesignControl[]): ControlModel[] {
  const { itemManagerHelper: helper, formClientAPIService: service } = context;
  const models = controls.map(FormsCommon.toModel);
  for (const model of models) helper.addModelToItemState(model);
  service.buildDefaultLocaleLocalizationObject(models);
  for (const { data } of models) void helper.updateLocalisableValues(data);
  return models;
}

/** The top-level controls among new models. */
export function createGhostControlsFromTemplate({ models }: Pick<CopyTemplate, "models">): DesignControl[] {
  const start = ({ runtime }: DesignControl, name: "gridRowStart" | "gridColumnStart") =>
    runtime.gridChild?.[name] ?? 0;
  return models
    .map(({ data }) => data)
    .filter(({ runtime }) => !runtime.parentId)
    .sort(
      (a, b) =>
        start(a, "gridRowStart") - start(b, "gridRowStart") ||
        start(a, "gridColumnStart") - start(b, "gridColumnStart"),
    );
}
