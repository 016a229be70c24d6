/*
 * Builds the services of one designer and wires them together in three stages: those that need no
 * form, those that work on the form document, and those that need the earlier services. Each stage
 * receives finished objects from the one before, so the order of construction follows the
 * dependencies. The services share one set of strings, one configuration and one document.
 */
import { FormDocument } from "../document/index.ts";
import { BaseSchemaService } from "../schema/index.ts";
import { AvailableComponents } from "./available-components.ts";
import { Commands } from "./commands.ts";
import { ComponentRegister } from "./component-register.ts";
import { ConfigurationManager } from "./configuration-manager.ts";
import { ConstraintsManager } from "./constraints-manager.ts";
import type { DesignerElement } from "./designer-element.ts";
import { FormClientAPIService } from "./form-client-api-service.ts";
import { FormSchemaManager } from "./form-schema-manager.ts";
import { ItemManagerHelper } from "./item-manager-helper.ts";
import { Personalization } from "./personalization.ts";
import { LocalizationService, StringLocalizationHelper } from "./strings.ts";
import { Templates } from "./templates.ts";
import { Themes } from "./themes.ts";

/** The services of one designer. */
export interface DesignerContext {
  /** Absent where designs are built without a page. */
  designer?: DesignerElement;
  strings: StringLocalizationHelper;
  localizationService: LocalizationService;
  configurationManager: ConfigurationManager;
  personalization: Personalization;
  themes: Themes;
  templates: Templates;
  commands: Commands;
  componentRegister: ComponentRegister;
  baseSchemaService: BaseSchemaService;
  itemManagerHelper: ItemManagerHelper;
  formClientAPIService: FormClientAPIService;
  formSchemaManager: FormSchemaManager;
  availableComponents: AvailableComponents;
  constraintsManager: ConstraintsManager;
}

/** The part of the context that a module works with. */
export type ContextWith<Name extends keyof DesignerContext> = Pick<DesignerContext, Name>;

/** They need no page, so designs can be built and tested without an element. */
export function createDesignerContext(designer?: DesignerElement): DesignerContext {
  // A single instance, because the locale is read from it in several places, such as the sorting
  // of constraint components.
  const strings = new StringLocalizationHelper();
  const configurationManager = new ConfigurationManager();
  const page = {
    designer,
    strings,
    localizationService: new LocalizationService(strings, designer),
    configurationManager,
    componentRegister: new ComponentRegister(designer),
    baseSchemaService: new BaseSchemaService(() => strings.getLocalisationsForControl("schemaData")),
  };
  // Not part of the returned context, so callers reach it through the services. The three services
  // below must get the same document; otherwise a schema change made by one would be missing for
  // the others.
  const form = new FormDocument();
  const services = {
    ...page,
    itemManagerHelper: new ItemManagerHelper(form, page),
    formClientAPIService: new FormClientAPIService(form, strings, page.localizationService),
    formSchemaManager: new FormSchemaManager(form),
  };
  // Comes last because `AvailableComponents` and `ConstraintsManager` take the collected services;
  // the latter reads properties through `formSchemaManager` and validates constants through
  // `itemManagerHelper`.
  return {
    ...services,
    personalization: new Personalization(),
    themes: new Themes(configurationManager, designer),
    templates: new Templates(),
    commands: new Commands(),
    availableComponents: new AvailableComponents(services),
    constraintsManager: new ConstraintsManager(services),
  };
}
