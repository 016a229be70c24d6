/** The client's side of `kzrd-designer`. The designer's code loads when the first draft is shown. */
import { withStorage } from "#base/storage";
import { createFormsValidator, type FormDefinition } from "#forms/definition";
import type { FormsDesigner, HostMembers, PartialConfiguration } from "#forms/designer";
import type { FormClientConfig } from "../config.ts";
import type { LocaleDefinition } from "../locales.ts";

/**
 * Used both to create the element and to find it again in its host, so the two can't drift apart.
 */
const ELEMENT_TAG_NAME = "kzrd-designer";
/**
 * Ties an element to the draft that it shows. `getLocalReference` reads it back, and change
 * handlers compare it with their own draft.
 */
const ATTRIBUTE_LOCAL_REFERENCE = "data-local-reference";
const ATTRIBUTE_THEME_NAME = "data-theme";
/** Holds the configuration that a host gave last, as JSON text. */
const CONFIGURATION_KEY = "KZRDDesignerHostConfiguration";

type Lookups = Pick<HostMembers, "getDictionaries" | "getSupportedCustomThemes" | "getThemeFromCache"> & {
  getThemeByName: HostMembers["getTheme"];
};

interface RenderParameters extends Lookups {
  hostElement: HTMLElement;
  localeDefinition: LocaleDefinition;
  formDefinition: FormDefinition;
  localReference: string;
  themeName: string;
  formClientConfig: FormClientConfig;
  configuration: PartialConfiguration;
}

/**
 * The handler goes back to the caller because removing a listener takes the same function object
 * that was added.
 */
export interface RenderResult {
  /** Absent when the host's designer was reused. */
  setConfigurationHandler?: () => void;
}

/** Shows a draft in the host's designer, or in a new one. */
export async function renderDesigner(parameters: RenderParameters): Promise<RenderResult> {
  const { hostElement, localeDefinition, formDefinition, formClientConfig, ...rest } = parameters;
  // Whether the host already has a designer decides below how the configuration reaches it and
  // whether a listener is added.
  const existing = getDesignerElement(hostElement);
  const designer = existing ?? (await createDesignerElement());
  // Only the names of the data sources go to the designer: keys `a` and `b` become two entries
  // whose text and value are both the key. Without any the list is empty.
  const dataSources = Object.keys(formClientConfig.runtimeConfig?.controlConfig?.dataSource ?? {});
  // Set before the element enters the page, so that the members are there when it starts working.
  // On a reused element they replace the former ones, whose closures belong to the previous
  // opening.
  Object.assign(designer, {
    getTheme: rest.getThemeByName,
    getThemeFromCache: rest.getThemeFromCache,
    getSupportedCustomThemes: rest.getSupportedCustomThemes,
    getSupportedCanvasThemes: rest.getSupportedCustomThemes,
    getDictionaries: rest.getDictionaries,
    // Builds a new loader for each request, because the locale may differ between requests. Its
    // module loads only when a preview first needs options.
    async getPreviewOptions({ reference, property, locale, event, query }) {
      const { OptionLoader } = await import("../runtime/option-loader.ts");
      const loader = new OptionLoader(formClientConfig, { primaryItemId: rest.localReference, locale });
      return loader.fetchFromExternalReference(reference, property, event, query);
    },
    externalDataSources: dataSources.map((key) => ({ text: key, value: key })),
    externalValidator: (_id, schema, _locale, { data = {}, metadata }, additionalSchemas) =>
      createFormsValidator(schema, additionalSchemas).validate(data, { metadata }),
  } satisfies HostMembers);
  designer.dataset.localisationFolder = localeDefinition.localizationFolder;
  designer.setAttribute(ATTRIBUTE_LOCAL_REFERENCE, rest.localReference);
  designer.setAttribute(ATTRIBUTE_THEME_NAME, rest.themeName);

  const result: RenderResult = {};
  const configure = () => loadConfigIntoDesigner(designer, rest.configuration);
  if (!existing) {
    result.setConfigurationHandler = configure;
    // Must be added before the element is appended, or the request that it sends on entering the
    // page would go unheard.
    designer.addEventListener("kzrd-set-configuration", configure);
    hostElement.append(designer);
  }
  // A designer asks for its configuration only as it enters the page.
  if (existing || !designer.isConnected) configure();
  // Comes after the configuration, and is awaited so that the caller attaches its change handlers
  // only once the form is loaded.
  await loadFormIntoDesigner(designer, localeDefinition, formDefinition);
  return result;
}

export const getDesignerElement = (host: HTMLElement): FormsDesigner | undefined =>
  host.querySelector(ELEMENT_TAG_NAME) ?? undefined;

/**
 * An empty attribute counts as no reference.
 */
export const getLocalReference = (designer: FormsDesigner): string | undefined =>
  designer.getAttribute(ATTRIBUTE_LOCAL_REFERENCE) || undefined;

async function createDesignerElement(): Promise<FormsDesigner> {
  // The element has to be defined before it is created, or it would be a plain element without the
  // designer's methods.
  (await import("#forms/designer")).defineFormsDesigner();
  const designer = document.createElement(ELEMENT_TAG_NAME);
  // A custom element is inline by default, and width and height have no effect on inline elements.
  Object.assign(designer.style, { width: "100%", height: "100%", display: "block" });
  return designer;
}

async function loadFormIntoDesigner(
  designer: FormsDesigner,
  locales: LocaleDefinition,
  form: FormDefinition,
) {
  // The locales are awaited first, so that the form is loaded into a designer that already knows
  // them.
  await designer.setLocales(locales);
  await designer.loadExistingForm(form);
}

/** The user's layout belongs to one configuration, and is reset when the host gives another. */
export function loadConfigIntoDesigner(designer: FormsDesigner, configuration: PartialConfiguration): void {
  designer.setConfiguration(configuration);
  withStorage((storage) => {
    const text = JSON.stringify(configuration);
    // With nothing stored, the text is compared with itself, so the first configuration resets
    // nothing. The comparison is textual: after `{"a":1}`, `{"a":2}` causes a reset, and so does
    // the same content with its keys in another order.
    if ((storage.getItem(CONFIGURATION_KEY) ?? text) !== text) designer.resetPersonalization();
    storage.setItem(CONFIGURATION_KEY, text);
  });
}
