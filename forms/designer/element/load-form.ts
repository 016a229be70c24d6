import {
  type ControlModel,
  deepCopy,
  type FormContent,
  type FormDefinition,
  FormsCommon,
  getNestedProperty,
  isNonEmptyString,
} from "#forms/definition";
import type { ContextWith } from "../services/index.ts";

/** The id of the design's canvas. Throws for a design that can't be edited without losing part of it. */
export function checkDesign({ content }: FormDefinition): string {
  const entries: unknown[] = content.design?.controls ?? [];
  const models = FormsCommon.getAllControlModels(entries as ControlModel[]).filter((model) =>
    ["id", "data.runtime.type"].every((path) => isNonEmptyString(getNestedProperty(model, path))),
  );
  const canvas = models.find(({ data }) => data.runtime.type === "canvas");
  const refuse = (reason: string) => new Error(`Invalid form design: ${reason}`);
  if (models.length < entries.length) throw refuse("an entry is not a control");
  if (new Set(models.map(({ id }) => id)).size < models.length) throw refuse("two controls have the same id");
  if (!canvas) throw refuse("it has no canvas");
  return canvas.id;
}

/** Makes a copy of `record` the form that the services work on, in place of the one before. */
export function loadFormDefinitionIntoItemManager(
  context: ContextWith<
    "componentRegister" | "itemManagerHelper" | "formClientAPIService" | "formSchemaManager"
  >,
  record: FormDefinition,
): void {
  const { itemManagerHelper: helper, formClientAPIService: service } = context;
  context.componentRegister.unregisterAllFocusElements();
  helper.clearCache();
  helper.addBaseSchemas();
  // JSON has null for a member that isn't there.
  const members = Object.entries(record.content).filter(([, member]) => (member ?? null) !== null);
  const content = { schema: {}, ...Object.fromEntries(members) } as FormContent;
  const form = { ...record, content };
  service.loadForm(form);

  const models = deepCopy(form.content.design?.controls ?? []);
  for (const model of models) {
    model.data.designer ??= { isContainer: false, allowHeightToBeResized: false };
    model.data.runtime.propertyPath ??= "";
    helper.addModelToItemState(model);
  }
  context.formSchemaManager.loadForm(form.content);
  service.buildDefaultLocaleLocalizationObject(models);
  void helper.updateLocalisableStrings();
}
