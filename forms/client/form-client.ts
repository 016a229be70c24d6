/*
 * Gathers the client's operations, written as plain functions in other modules, into one object
 * whose members share a single context. The constructor checks the configuration, builds that
 * context and settles the locales. From then on a call to an operation puts the context in front
 * of the caller's arguments, and the module function's result goes back unchanged. The locale
 * definition is shared state: the constructor and `initLocaleMap` write to it, and operations such
 * as `setDesignerLocale` read it.
 */
import { scriptFolder } from "#base/strings";
import { isFormClientConfig } from "./checks/config-checks.ts";
import type { FormClientConfig } from "./config.ts";
import { ClientContext } from "./context.ts";
import * as designers from "./host/designers.ts";
import { findSupportedLocale, type LocaleDefinition, readLocaleMap } from "./locales.ts";
import * as acls from "./operations/acls.ts";
import * as deletion from "./operations/deletion.ts";
import * as drafts from "./operations/drafts.ts";
import * as remoteForms from "./operations/remote-forms.ts";
import * as themes from "./operations/themes.ts";
import * as renderedForms from "./runtime/rendered-forms.ts";
import { messageOf } from "./service/errors.ts";

/**
 * The forms client's public interface. An operation takes one parameter object, which it checks first, and works on
 * local drafts, which it addresses by their local references.
 */
export class FormClient {
  /**
   * Still unset while the operation fields below are initialized, because field initializers run
   * before the constructor's body. They may therefore capture `this`, but must not read the
   * context yet.
   */
  readonly #context: ClientContext;

  /**
   * Private methods exist before the first field is initialized, so `#operation` can be called
   * here. Each field holds an arrow function bound to this instance, so it also works when
   * detached and passed on as a callback.
   */
  readonly createForm = this.#operation(drafts.createForm);
  readonly getForm = this.#operation(drafts.getForm);
  readonly listLocalForms = this.#operation(drafts.listLocalForms);
  readonly listCheckpoints = this.#operation(drafts.listCheckpoints);
  readonly updateForm = this.#operation(drafts.updateForm);
  readonly exportForm = this.#operation(drafts.exportForm);

  readonly listRemoteForms = this.#operation(remoteForms.listRemoteForms);
  readonly loadForm = this.#operation(remoteForms.loadForm);
  readonly loadFormVersion = this.#operation(remoteForms.loadFormVersion);
  readonly findNewerForm = this.#operation(remoteForms.findNewerForm);
  readonly saveForm = this.#operation(remoteForms.saveForm);
  readonly publishForm = this.#operation(remoteForms.publishForm);
  readonly preImportFormCheck = this.#operation(remoteForms.preImportFormCheck);
  readonly importForm = this.#operation(remoteForms.importForm);

  readonly deleteForm = this.#operation(deletion.deleteForm);
  readonly deleteLocalForm = this.#operation(deletion.deleteLocalForm);
  readonly deleteRemoteForm = this.#operation(deletion.deleteRemoteForm);

  /**
   * `setForm`, `resetForm` and `setDesignerLocale` look for a designer in the host element and
   * throw if there is none, so `editForm` has to come first. `updateAvailableComponents` needs no
   * open designer.
   */
  readonly editForm = this.#operation(designers.editForm);
  readonly setForm = this.#operation(designers.setForm);
  readonly resetForm = this.#operation(designers.resetForm);
  readonly setDesignerLocale = this.#operation(designers.setDesignerLocale);
  readonly updateAvailableComponents = this.#operation(designers.updateAvailableComponents);
  readonly disposeDesigner = this.#operation(designers.disposeDesigner);

  readonly renderForm = this.#operation(renderedForms.renderForm);
  readonly setRuntimeTheme = this.#operation(renderedForms.setRuntimeTheme);
  readonly setRuntimeLocale = this.#operation(renderedForms.setRuntimeLocale);
  readonly setFormDisabled = this.#operation(renderedForms.setFormDisabled);
  readonly setFormReadOnly = this.#operation(renderedForms.setFormReadOnly);
  readonly getFormData = this.#operation(renderedForms.getFormData);
  readonly setFormData = this.#operation(renderedForms.setFormData);
  readonly getIncludedFields = this.#operation(renderedForms.getIncludedFields);
  readonly getMissingFieldsFromFormDefinition = this.#operation(
    renderedForms.getMissingFieldsFromFormDefinition,
  );
  readonly dispatchFormAction = this.#operation(renderedForms.dispatchFormAction);
  readonly checkForValidRuntimeClient = this.#operation(renderedForms.checkForValidRuntimeClient);
  readonly disposeRuntime = this.#operation(renderedForms.disposeRuntime);

  readonly createAcl = this.#operation(acls.createAcl);
  readonly updateAcl = this.#operation(acls.updateAcl);
  readonly saveAcl = this.#operation(acls.saveAcl);
  readonly loadAcl = this.#operation(acls.loadAcl);
  readonly listLocalAcls = this.#operation(acls.listLocalAcls);
  readonly listRemoteAcls = this.#operation(acls.listRemoteAcls);
  readonly deleteLocalAcl = this.#operation(acls.deleteLocalAcl);
  readonly deleteRemoteAcl = this.#operation(acls.deleteRemoteAcl);

  readonly listThemes = this.#operation(themes.listThemes);
  readonly getThemeByName = this.#operation(themes.getThemeByName);
  readonly getSupportedThemes = this.#operation(themes.getSupportedThemes);
  readonly getThemeFromCache = this.#operation(themes.getThemeFromCache);
  readonly resolveAvailableTheme = this.#operation(themes.resolveAvailableTheme);

  /**
   * The defaults build on each other: `{ defaultLocale: "de" }` alone gives the supported locales
   * `["de"]` and the current locale "de", and no locales at all give "en" for both.
   */
  constructor(config: FormClientConfig = {}, locales: Partial<LocaleDefinition> = {}) {
    // Despite its name, the check returns a description of the problem, and a falsy result means
    // that the configuration is acceptable.
    const problem = isFormClientConfig(config);
    if (problem) throw new Error(`Invalid configuration - ${problem}`);
    const { defaultLocale = "en", supportedLocales = [defaultLocale] } = locales;
    // The current locale and the map are provisional here. The real ones are worked out below,
    // since the lookup takes the whole definition as its argument.
    this.#context = new ClientContext(config, {
      supportedLocales,
      defaultLocale,
      currentLocale: defaultLocale,
      localeMap: {},
      localizationFolder: locales.localizationFolder ?? scriptFolder,
    });
    // Has to precede the lookup of the current locale, which would otherwise get a definition with
    // an empty map.
    this.initLocaleMap(locales.localeMap);
    // A requested locale without a supported match falls back to the default instead of failing.
    this.localeDefinition.currentLocale =
      findSupportedLocale(this.localeDefinition, locales.currentLocale ?? defaultLocale) ?? defaultLocale;
    // Its transaction comes before those of all operations.
    this.#context.aclsIndexedDb.clearAclsOnLoad().catch((error) => console.error(messageOf(error)));
  }

  get config(): FormClientConfig {
    return this.#context.config;
  }

  /**
   * Returns the context's own object, not a copy, so a change made through it is seen by later
   * operations.
   */
  get localeDefinition(): LocaleDefinition {
    return this.#context.localeDefinition;
  }

  /**
   * A given map replaces the earlier one and isn't merged with it, so an empty object clears the
   * entries. Without a map the present one stays.
   */
  initLocaleMap(map?: Record<string, string>): void {
    const { localeDefinition } = this;
    if (map !== undefined && map !== null)
      localeDefinition.localeMap = readLocaleMap(map, localeDefinition.supportedLocales);
  }

  /**
   * With `useDefault` false, an unsupported locale gives undefined, which lets the caller tell it
   * from one that maps to the default.
   */
  mapToSupportedLocale(locale: string, useDefault = true): string | undefined {
    const { localeDefinition } = this;
    return (
      findSupportedLocale(localeDefinition, locale) ??
      (useDefault ? localeDefinition.defaultLocale : undefined)
    );
  }

  /**
   * Turns a function that takes the context first into one without that parameter, keeping the
   * types of the other arguments and of the result. An error or a rejected promise reaches the
   * caller as it is.
   */
  #operation<Arguments extends unknown[], Result>(
    operation: (context: ClientContext, ...rest: Arguments) => Result,
  ): (...rest: Arguments) => Result {
    // The context is read at the time of the call, not when the field is set up, when it doesn't
    // exist yet.
    return (...rest) => operation(this.#context, ...rest);
  }
}
