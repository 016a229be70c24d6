/** The operations on forms that are shown for filling in. The controls load when the first one is rendered. */
import { newId } from "#base/id";
import {
  type Design,
  type FormDefinition,
  FormsCommon,
  mergeObjects,
  toPropertyPath,
} from "#forms/definition";
import { isWithin } from "#forms/protocol";
import * as ParameterValidator from "../checks/parameter-validator.ts";
import { type ClientContext, requireValid } from "../context.ts";
import { getHostElement, getHostId, type HostElement } from "../host-element.ts";
import { findSupportedLocale } from "../locales.ts";
import { readUsableDraft } from "../operations/drafts.ts";
import { getSupportedThemes, getThemeFromCache, resolveAvailableTheme } from "../operations/themes.ts";
import type {
  DraftParameters,
  FormActionParameters,
  HostParameters,
  RenderFormParameters,
  SetFormDataParameters,
} from "../parameters.ts";
import { generateUIRuntimeDef } from "../schema/scaffold.ts";
import {
  getDefaultFormData,
  getPropertiesFromLocalizedSchema,
  validateFormData,
  withRowLists,
} from "./form-data.ts";
import type { RenderParameters, ValidationOptions } from "./runtime-client.ts";

const ELEMENT_TAG_NAME = "qz5mc-form-control";

/** Takes the place of a form that the host shows already. */
export async function renderForm(context: ClientContext, parameters: RenderFormParameters): Promise<void> {
  const problem = ParameterValidator.isFormRenderParameters(parameters, getSupportedThemes(context));
  requireValid("form render", problem);
  const { localReference, runtimeInstanceId = newId(), isDisabled = false, isReadOnly = false } = parameters;
  const host = getHostElement(parameters.htmlElementId);
  const hostId = getHostId(host);
  const { client, root } = await context.enqueue(hostId, async () => {
    const form = await readUsableDraft(context, localReference);
    const locale = parameters.useFormLocale
      ? localeOf(context, form)
      : ((parameters.locale && findSupportedLocale(context.localeDefinition, parameters.locale)) ??
        context.localeDefinition.currentLocale);
    const themeName = await resolveAvailableTheme(context, parameters.themeName);
    const rendering = prepare(context, form, { locale, region: parameters.locale }, themeName);
    const { RuntimeClient } = await import("./runtime-client.ts");
    const client = new RuntimeClient({
      ...parameters,
      config: context.config,
      schemaDefinition: rendering.schemaDefinition,
      getThemeFromCache: (name) => getThemeFromCache(context, name),
    });
    const root = await client.initializeRuntime(rendering);
    Object.assign(root.dataset, { runtimeInstanceId, disabled: isDisabled, readOnly: isReadOnly });

    closeRuntime(context, hostId);
    host.querySelector(ELEMENT_TAG_NAME)?.remove();
    host.append(root);
    host.addEventListener("scroll", client.handleScroll, true);
    context.runtimeClients.set(runtimeInstanceId, client);
    context.runtimeScrollHandlers.set(hostId, {
      element: host,
      handler: client.handleScroll,
      runtimeInstanceId,
    });
    return { client, root };
  });
  await client.loadFacets(root);
}

export async function disposeRuntime(context: ClientContext, parameters: HostParameters): Promise<void> {
  requireValid("form dispose runtime", ParameterValidator.isFormDisposeRuntimeParameters(parameters));
  const hostId = getHostId(parameters.htmlElementId);
  await context.enqueue(hostId, async () => closeRuntime(context, hostId));
}

export async function setRuntimeTheme(
  context: ClientContext,
  parameters: HostParameters & { themeName: string },
) {
  const problem = ParameterValidator.isFormSetRuntimeThemeParameters(parameters, getSupportedThemes(context));
  requireValid("form set Runtime theme", problem);
  await withRuntime(context, parameters, async ({ runtimeElement, runtimeClient }) =>
    runtimeClient.setCustomThemeForRoot(
      runtimeElement,
      await resolveAvailableTheme(context, parameters.themeName),
    ),
  );
}

export async function setRuntimeLocale(
  context: ClientContext,
  parameters: HostParameters & { locale: string },
) {
  requireValid("form set Runtime locale", ParameterValidator.isFormSetRuntimeLocaleParameters(parameters));
  const { localeDefinition } = context;
  const locale = findSupportedLocale(localeDefinition, parameters.locale) ?? localeDefinition.defaultLocale;
  const { client, root } = await withRuntime(
    context,
    parameters,
    async ({ runtimeElement, runtimeClient, localReference }) => {
      const form = await readUsableDraft(context, localReference);
      const themeName = await resolveAvailableTheme(context, runtimeElement.dataset.theme);
      const rendering = prepare(context, form, { locale, region: parameters.locale }, themeName);
      return { client: runtimeClient, root: await runtimeClient.rebindRuntime(runtimeElement, rendering) };
    },
  );
  await client.loadFacets(root);
}

export async function setFormDisabled(
  context: ClientContext,
  parameters: HostParameters & { isDisabled: boolean },
) {
  requireValid("form set disabled", ParameterValidator.isFormSetDisabledParameters(parameters));
  await withRuntime(context, parameters, async ({ runtimeElement }) => {
    runtimeElement.dataset.disabled = String(parameters.isDisabled);
  });
}

export async function setFormReadOnly(
  context: ClientContext,
  parameters: HostParameters & { isReadOnly: boolean },
) {
  requireValid("form set read only", ParameterValidator.isFormSetReadOnlyParameters(parameters));
  await withRuntime(context, parameters, async ({ runtimeElement }) => {
    runtimeElement.dataset.readOnly = String(parameters.isReadOnly);
  });
}

export async function getFormData(context: ClientContext, parameters: HostParameters & ValidationOptions) {
  requireValid("form get data", ParameterValidator.isFormGetDataParameters(parameters));
  return withRuntime(
    context,
    parameters,
    async ({ runtimeClient, runtimeElement, localReference, hostElement }) => {
      const { data: form } = await context.formsIndexedDb.getForm(localReference);
      if (!form.content.design)
        throw new Error(`No form design definition found in element with ID ${hostElement.id}`);
      const uploads = runtimeClient.getUploadProblems(runtimeElement);
      const { formData, problems } = await runtimeClient.formDataValidation(
        getMissingFieldsFromFormDefinition(context, form),
        parameters,
      );
      const hidden = parameters.validateMissingFields === false ? getHiddenColumns(form.content.design) : [];
      const isHidden = ({ propertyPath }: { propertyPath: string }) =>
        hidden.some((path) => isWithin(toPropertyPath(propertyPath, formData), path));
      const refusedFiles = runtimeClient.getRefusedFiles(runtimeElement);
      return {
        formData,
        problems: [...problems.filter((problem) => !isHidden(problem)), ...uploads],
        ...(refusedFiles.length > 0 && { refusedFiles }),
      };
    },
  );
}

export async function setFormData(context: ClientContext, parameters: SetFormDataParameters): Promise<void> {
  requireValid("form set data", ParameterValidator.isFormSetDataParameters(parameters));
  const { formData, keepCurrentFormData, ignoreSchemaDefaults } = parameters;
  const shown = await withRuntime(context, parameters, async ({ runtimeClient: client, localReference }) => {
    const form = await readUsableDraft(context, localReference);
    const definition = FormsCommon.generateLocalizedSchemaDefinition(form, localeOf(context, form));
    if (!validateFormData(formData, definition)) return undefined;
    const given = client.normalizeFormData(formData);
    let data = keepCurrentFormData === false ? given : mergeObjects(client.getCurrentFormData(), given);
    if (ignoreSchemaDefaults === false)
      data = mergeObjects(client.normalizeFormData(getDefaultFormData(definition)), data);
    return client.setCurrentFormData(withRowLists(data, definition.schema), definition, given);
  });
  await shown?.byControls;
}

/** The properties that the design shows, in schema order. */
export async function getIncludedFields(context: ClientContext, parameters: DraftParameters) {
  requireValid("form get included fields", ParameterValidator.isFormGetIncludedFieldsParameters(parameters));
  return {
    includedFields: getFields(context, await readUsableDraft(context, parameters.localReference), true),
  };
}

export function getMissingFieldsFromFormDefinition(context: ClientContext, form: FormDefinition): string[] {
  return getFields(context, form, false).map(({ propertyName }) => propertyName);
}

/** To the form in a host, or to every rendered form of a draft. */
export async function dispatchFormAction(context: ClientContext, parameters: FormActionParameters) {
  requireValid("form action dispatch", ParameterValidator.isFormActionDispatchParameters(parameters));
  const { htmlElementId, localReference = "" } = parameters;
  const clients = htmlElementId
    ? [checkForValidRuntimeClient(context, htmlElementId).runtimeClient]
    : [...context.runtimeClients.values()].filter((client) => client.matchesLocalReference(localReference));
  await Promise.all(clients.map((client) => client.sendMessageToRuntime(parameters)));
}

export function checkForValidRuntimeClient(context: ClientContext, host: HostElement) {
  const hostElement = getHostElement(host);
  const required = <Value>(value: Value | null | undefined, what: string): Value => {
    if (!value) throw new Error(`No form ${what} found in element with ID ${getHostId(hostElement)}`);
    return value;
  };
  const runtimeElement = required(hostElement.querySelector(ELEMENT_TAG_NAME), "runtime");
  const localReference = required(runtimeElement.dataset.itemId, "local reference");
  const runtimeInstanceId = required(runtimeElement.dataset.runtimeInstanceId, "runtime instance");
  const runtimeClient = required(context.runtimeClients.get(runtimeInstanceId), "runtime client");
  return { hostElement, runtimeElement, localReference, runtimeInstanceId, runtimeClient };
}

/**
 * Runs `task` on a host's form after the host's earlier operations, one of which may replace the root element. The data
 * has what is being typed. A task must not wait for a callback of `runtimeConfig`, since that may call the client and
 * would then wait for the task.
 */
function withRuntime<Result>(
  context: ClientContext,
  { htmlElementId }: HostParameters,
  task: (runtime: ReturnType<typeof checkForValidRuntimeClient>) => Promise<Result>,
): Promise<Result> {
  return context.enqueue(getHostId(htmlElementId), async () => {
    const runtime = checkForValidRuntimeClient(context, htmlElementId);
    void runtime.runtimeElement.commitTypedText(true);
    return task(runtime);
  });
}

function closeRuntime({ runtimeClients, runtimeScrollHandlers }: ClientContext, hostId: string): void {
  const entry = runtimeScrollHandlers.get(hostId);
  if (!entry) return;
  void entry.element.querySelector(ELEMENT_TAG_NAME)?.commitTypedText();
  entry.element.removeEventListener("scroll", entry.handler, true);
  runtimeScrollHandlers.delete(hostId);
  runtimeClients.delete(entry.runtimeInstanceId);
}

function prepare(
  context: ClientContext,
  form: FormDefinition,
  { locale: currentLocale, region = currentLocale }: { locale: string; region?: string },
  themeName: string,
): RenderParameters {
  return {
    localeDefinition: context.localeDefinition,
    runtimeDefinition: generateUIRuntimeDef(form, currentLocale, context.config.commonConfig),
    schemaDefinition: FormsCommon.generateLocalizedSchemaDefinition(form, currentLocale),
    currentLocale,
    region,
    themeName,
  };
}

function getFields(context: ClientContext, form: FormDefinition, isShown: boolean) {
  const paths = FormsCommon.getPropertyPathsFromDesign(form.content.design);
  const definition = FormsCommon.generateLocalizedSchemaDefinition(form, localeOf(context, form));
  return getPropertiesFromLocalizedSchema(definition).filter(
    ({ propertyName }) => paths.includes(propertyName) === isShown,
  );
}

/** The columns that users can't make visible. Like fields that the design lacks, nobody can fill them in. */
function getHiddenColumns({ controls }: Design): string[] {
  const tables = new Map(controls.map(({ id, data }) => [id, data.runtime.table]));
  return controls
    .map(({ data }) => data.runtime)
    .filter(({ isHidden, parentId }) => isHidden && tables.get(parentId)?.allowShowHideColumns !== true)
    .flatMap(({ propertyPath }) => propertyPath || []);
}

const localeOf = (context: ClientContext, form: FormDefinition): string =>
  form.currentLocale || context.localeDefinition.currentLocale;
