import { deepCopy, type FormDefinition } from "#forms/definition";
import type { DesignerContext } from "../services/index.ts";

/** Makes a copy of `form` the form that the services work on, in place of the one before. */
export function loadFormDefinitionIntoItemManager(context: DesignerContext, form: FormDefinition): void {
  const { itemManagerHelper: helper, formClientAPIService: service } = context;
  context.componentRegister.unregisterAllFocusElements();
  helper.clearCache();
  helper.addBaseSchemas();
  service.loadForm(form);

  const models = deepCopy(form.content.design?.controls ?? []);
  for (const model of models) helper.addModelToItemState(model);
  context.formSchemaManager.loadForm(form.content);
  service.buildDefaultLocaleLocalizationObject(models);
  void helper.updateLocalisableStrings();
}
